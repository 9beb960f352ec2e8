import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { profileWith } from '../../../../test/support/mainWindow';
import type { ProfileDiscoveryDiagnostic, ProfileLoadErrorRecord } from '../../../shared/protocol/connections';
import { type Platform, setPlatform } from '../../platform';
import { TabsContext, TabsProvider } from '../../state/tabs';
import { dismissToast, ToastContainer } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { getSetting, setSetting } from '../../utils/SettingsProvider';
import { useBackendEvents } from '../root/session/useBackendEvents';
import { ProfileLoadingScreen } from './loading/ProfileLoadingScreen';
import { NoUsableProfileScreen } from './recovery/NoUsableProfileScreen';

let fake: FakePlatform;

beforeEach(() => {
  localStorage.clear();
  dismissToast();
});

function openScreens(replacements: Partial<Platform> = {}): void {
  fake = createFakePlatform(replacements);
  setPlatform(fake);
  render(
    <TabsProvider>
      <Screens />
      <ToastContainer />
    </TabsProvider>,
  );
}

/** As in the main window. */
function Screens() {
  useBackendEvents();
  const isLoading = useStoreSelector(TabsContext, state => state.isProfilesLoading);
  return isLoading ? <ProfileLoadingScreen /> : <NoUsableProfileScreen />;
}

const tell: FakePlatform['emit'] = (channel, ...payload) => act(() => fake.emit(channel, ...payload));
const press = (name: string) => act(async () => screen.getByRole('button', { name }).click());

describe('while the profiles load', () => {
  const progress = () => screen.getByRole('progressbar').getAttribute('aria-valuenow');

  test.each([
    { found: 0, loaded: 2, percentage: '0' },
    { found: 4, loaded: 2, percentage: '75' },
    { found: 4, loaded: 4, percentage: '100' },
    { found: 10, loaded: 2, percentage: '60' },
  ])('$loaded loaded of $found found are $percentage %', ({ found, loaded, percentage }) => {
    openScreens();
    tell('POTENTIAL_PROFILES_COUNT', found);
    for (let count = 1; count <= loaded; count++) tell('PROFILE_LOADED', `profile ${count}`);
    expect(progress()).toBe(percentage);
    expect(screen.getByText(`profile ${loaded}`)).toBeTruthy();
  });

  test('a long wait is explained only once there is something to load', () => {
    vi.useFakeTimers();
    openScreens();
    const pass = () => act(() => vi.advanceTimersByTime(5000));
    pass();
    expect(screen.queryByText(/longer than usual/)).toBeNull();
    tell('POTENTIAL_PROFILES', { profiles: ['dev'], includedProfiles: ['dev'], revision: 4 });
    expect(getSetting('includedProfiles')).toEqual(['dev']);
    pass();
    vi.useRealTimers();
    expect(screen.getByText(/longer than usual/)).toBeTruthy();
  });

  test('the page takes over what another one has set, also back to its default', () => {
    openScreens();
    setSetting('maxSockets', 7);
    const defaults = { customConfigFile: undefined, customCredentialsFile: undefined, customCAsPaths: undefined };
    const changed = {
      allowUnauthorizedHttpsConnections: true,
      excludedRegions: ['eu-west-3'],
      lazyRegionLoading: true,
    };
    const settings = { ...defaults, ...changed, maxSockets: undefined };
    tell('POTENTIAL_PROFILES', { profiles: [], includedProfiles: [], revision: 1, settings });
    expect(getSetting('maxSockets')).toBeUndefined();
    expect(getSetting('allowUnauthorizedHttpsConnections')).toBe(true);
    expect(getSetting('excludedRegions')).toEqual(['eu-west-3']);
  });

  test('the end says how many can be used and how many cannot', async () => {
    openScreens();
    const error = { message: 'Expired' } as ProfileLoadErrorRecord;
    tell('PROFILES_RESULT', [profileWith('dev'), profileWith('prod'), profileWith('old', { error })]);
    await screen.findByText('2 profiles loaded');
    await screen.findByText('1 profile could not be loaded; healthy profiles remain available.');
  });

  test('only an endpoint that the user configured is missed, however it is written', async () => {
    setSetting('localEndpoints', [' HTTP://Database.test:8000/ ']);
    openScreens();
    const failure = { ok: false, latencyMs: 1, errorCode: 'timeout', message: 'It took too long.' } as const;
    const endpoints = ['http://localhost:4566', 'http://database.test:8000'];
    tell('LOCAL_DYNAMODB_DISCOVERY_RESULT', { results: endpoints.map(endpoint => ({ endpoint, ...failure })) });
    const alerts = await screen.findAllByText(/is unavailable/);
    expect(alerts.map(alert => alert.textContent)).toEqual([
      'Configured DynamoDB endpoint http://database.test:8000 is unavailable: It took too long. Check Offline Settings.',
    ]);
  });
});

describe('without a profile', () => {
  const found: Partial<ProfileDiscoveryDiagnostic> = {
    code: 'profiles_available',
    severity: 'info',
    eligibleProfiles: ['dev', 'prod', 'test'],
  };

  function endWithout(diagnostic: Partial<ProfileDiscoveryDiagnostic>, includedProfiles: string[] = []): void {
    const profiles = diagnostic.eligibleProfiles ?? [];
    tell('POTENTIAL_PROFILES', { profiles, includedProfiles, revision: 1 });
    tell('PROFILE_DISCOVERY_DIAGNOSTIC', diagnostic as ProfileDiscoveryDiagnostic);
    tell('PROFILES_RESULT', []);
  }

  test('the user chooses among those that were found, and the choice is loaded', async () => {
    openScreens();
    endWithout(found, ['gone']);
    expect(screen.getByRole<HTMLButtonElement>('button', { name: 'Load Profiles' }).disabled).toBe(true);

    const user = userEvent.setup();
    const field = screen.getByRole<HTMLInputElement>('combobox', { name: 'Add to Included AWS profiles' });
    for (const name of ['prod', 'dev']) {
      await user.type(field, name);
      await user.click(screen.getByRole('option', { name }));
    }
    expect(field.value).toBe('');
    await user.type(field, '{Backspace}{Escape}');
    expect(fake.sentOn('INCLUDED_PROFILES')).toEqual([
      { includedProfiles: ['gone', 'prod'], previousIncludedProfiles: ['gone'] },
      { includedProfiles: ['gone', 'prod', 'dev'], previousIncludedProfiles: ['gone', 'prod'] },
      { includedProfiles: ['gone', 'dev'], previousIncludedProfiles: ['gone', 'prod', 'dev'] },
    ]);

    const requestCount = fake.sentOn('PROFILES_REQUEST').length;
    await press('Load Profiles');
    expect(fake.sentOn('PROFILES_REQUEST').slice(requestCount)).toMatchObject([
      { includedProfiles: ['gone', 'dev'], reload: true },
    ]);
  });

  test('a choice that could not be saved is taken back', async () => {
    openScreens();
    endWithout(found, ['dev']);
    await press('Remove dev');
    expect(screen.queryByRole('button', { name: 'Remove dev' })).toBeNull();
    tell('INCLUDED_PROFILES_SAVE_FAILED', { message: 'The disk is full.', includedProfiles: ['dev'], revision: 1 });
    expect(screen.getByRole('button', { name: 'Remove dev' })).toBeTruthy();
    expect(getSetting('includedProfiles')).toEqual(['dev']);
    await screen.findByText('The disk is full.');
  });

  test('the next command comes first, and a retry after it', async () => {
    openScreens();
    endWithout({ code: 'config_missing', command: 'aws configure', nextAction: 'Create a profile.' });
    await press('Copy next command');
    expect(await fake.clipboard.readText()).toBe('aws configure');
    await press('Retry');
    expect(fake.sentOn('PROFILES_REQUEST')[1]).toMatchObject({ offline: false, offlineConfig: { port: 8000 } });
    expect(screen.getByText('Inspecting AWS profile setup...')).toBeTruthy();
  });

  test('a retry stands where the text asks for it, also below a choice of profiles', () => {
    openScreens();
    endWithout({ ...found, code: 'unreadable_permissions', severity: 'error', nextAction: 'Allow it, then retry.' });
    expect(screen.getByRole('button', { name: 'Load Profiles' })).toBeTruthy();
    expect(screen.getByRole('button', { name: 'Retry' }).closest('details')).toBeNull();
  });

  test('without a network the local databases come first', async () => {
    openScreens();
    endWithout({ code: 'offline_no_local', command: 'aws configure' });
    const names = screen.getAllByRole('button').map(button => button.textContent);
    expect(names.slice(0, 2)).toEqual(['Configure local endpoint', 'Retry']);
    expect(names).not.toContain('Copy next command');
  });

  test('another AWS file can be chosen', async () => {
    openScreens();
    endWithout({ code: 'config_missing' });
    await press('Choose config file');
    expect(fake.sentOn('SET_CUSTOM_CONFIG_AND_CREDENTIALS_PATHS')).toEqual([]);
    fake.openDialogs.push({ canceled: false, filePaths: ['/home/ada/aws'] });
    await press('Choose credentials file');
    expect(fake.sentOn('SET_CUSTOM_CONFIG_AND_CREDENTIALS_PATHS')).toEqual([
      { sharedCredentialsFile: '/home/ada/aws' },
    ]);
    expect([getSetting('customConfigFile'), getSetting('customCredentialsFile')]).toEqual([undefined, '/home/ada/aws']);
  });

  test('a way out that is closed is told, and never the end', async () => {
    const refuse = () => Promise.reject(new Error('No browser.'));
    openScreens({
      shell: { openExternal: refuse, showItemInFolder: refuse, openPath: async () => 'No file manager.' },
      dialog: { showOpenDialog: refuse, showSaveDialog: refuse },
    });
    const docsUrl = 'https://docs.aws.amazon.com/cli/';
    endWithout({
      code: 'config_missing',
      docsUrl,
      files: [{ kind: 'config', path: '', source: 'default', status: 'missing' }],
    });
    await press('Open AWS docs');
    await screen.findByText('AWS docs could not be opened, so the link was copied instead.');
    expect(await fake.clipboard.readText()).toBe(docsUrl);
    await press('Open AWS directory');
    await screen.findByText('Could not open the directory: No file manager.');
    await press('Choose config file');
    await screen.findByText('That action could not be completed. The diagnostics remain available to copy.');
  });

  test('in a browser the path of the file is asked for', async () => {
    openScreens({ kind: 'browser' });
    endWithout({ code: 'config_missing' });
    const answer = (event: Event) =>
      (event as CustomEvent<{ resolve(path: string): void }>).detail.resolve('/home/ada/aws');
    window.addEventListener('sorvanta:file-prompt', answer, { once: true });
    await press('Choose config file');
    expect(getSetting('customConfigFile')).toBe('/home/ada/aws');
  });
});
