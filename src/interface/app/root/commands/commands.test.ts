/*
 * Tests the opening of a table in the AWS Console and the reset of all settings. Both run against
 * a fake platform that records opened addresses, answers backend calls and holds secrets, while
 * notices are mocked and read from their recorded calls. The reset test is one sequence of three
 * runs, whose later expectations build on the earlier ones.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../../test/support/fakePlatform';
import { profileWith } from '../../../../../test/support/mainWindow';
import { setPlatform } from '../../../platform';
import { notifyError, notifyWarning } from '../../../state/Notifications';
import { createTabsState } from '../../../state/tabs/TabsContext';
import { createTab } from '../../../state/tabs/tabRecord';
import { getSetting, setSetting } from '../../../utils/SettingsProvider';
import { openTableInAwsConsole } from './openTableInAwsConsole';
import { resetAllSettings } from './resetAllSettings';

vi.mock('../../../state/Notifications');

let fake: FakePlatform;

beforeEach(() => {
  // The mocked notices are shared by all tests here. Without this, a warning from one table row
  // would turn up in the list that the next row compares.
  vi.clearAllMocks();
  localStorage.clear();
  fake = createFakePlatform();
  setPlatform(fake);
});

// "LocalHost" shows that the case of the region does not matter. "offline" has a real region, so
// only its profile's localEndpoint can make it local.
test.each([
  ['', 'Select a table first to open it in the AWS Console.'],
  ['dev#LocalHost#orders', 'Tables on a local DynamoDB endpoint have no AWS Console page.'],
  ['offline#eu-west-1#orders', 'Tables on a local DynamoDB endpoint have no AWS Console page.'],
  [
    'dev#eu-west-1#orders',
    'https://eu-west-1.console.aws.amazon.com/dynamodb/home?region=eu-west-1#tables:selected=orders;tab=overview',
  ],
  [
    'dev#us-gov-west-1#orders',
    'https://us-gov-west-1.console.amazonaws-us-gov.com/dynamodb/home?region=us-gov-west-1#tables:selected=orders;tab=overview',
  ],
])('the AWS Console shows the table "%s", or a notice says why not', (tablePath, expected) => {
  const tab = createTab({ tablePath });
  const profiles = [profileWith('dev'), profileWith('offline', { localEndpoint: true })];
  openTableInAwsConsole({ ...createTabsState(), tabs: [tab], selectedTabKey: tab.key, profiles });
  // Addresses and warnings go into one list, so a match also proves that nothing else was opened
  // or said.
  expect([...fake.opened, ...vi.mocked(notifyWarning).mock.calls.flat()]).toEqual([expected]);
});

test('a reset forgets every setting, the OpenAI key included, once the backend has forgotten its own', async () => {
  const reload = vi.fn();
  vi.stubGlobal('location', { reload });
  localStorage.setItem('user_theme', 'dark');
  setSetting('proxy', 'http://proxy');
  fake.secretValues.set('openaiApiKey', 'sk');
  // The call succeeds but its reply carries an error. The proxy setting and the one secret must
  // then survive, with no reload.
  fake.onInvoke('RESET_SETTINGS', () => ({ error: 'The disk is full.' }));
  await resetAllSettings();
  expect(notifyError).toHaveBeenCalledWith('The disk is full.', 'The settings could not be reset');
  expect([getSetting('proxy'), fake.secretValues.size, reload.mock.calls.length]).toEqual(['http://proxy', 1, 0]);

  fake.onInvoke('RESET_SETTINGS', () => ({}));
  await resetAllSettings();
  expect(getSetting('proxy')).toBeUndefined();
  expect(localStorage.getItem('user_theme')).toBeNull();
  expect(fake.secretValues.size).toBe(0);
  expect(reload).toHaveBeenCalledOnce();

  // The backend still agrees in this third run, and only the removal of the key fails. The reload
  // count stays at one, which is the reload of the second run.
  fake.secrets.write = async () => ({ isProtected: true, error: 'The keyring is locked.' });
  await resetAllSettings();
  expect(notifyError).toHaveBeenCalledWith('The keyring is locked.', expect.stringContaining('OpenAI key'));
  expect(reload).toHaveBeenCalledOnce();
});
