/*
 * Draws whole settings pages on a fake platform and checks what the user sees, what is stored and
 * what is sent to the backend. Each test opens its page through openPage, which replaces the
 * shared fake, so messages and secrets are counted afresh with every page.
 */
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { Activity } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import { setPlatform } from '../../platform';
import type { SettingsSection as PageName } from '../../state/settingsSections';
import { TabsProvider } from '../../state/tabs';
import { getSetting } from '../../utils/SettingsProvider';
import { settingsPages } from './settingsPages';

// Both values must be truthy, or settingsPages leaves out the blocks for updates and crash
// reports.
vi.mock('../../../shared/productServices', () => ({ productServices: { updates: 'u', crashReports: 'c' } }));

let fake: FakePlatform;

// Settings live in localStorage and would otherwise carry over into the next test.
beforeEach(() => localStorage.clear());

/**
 * The platform is set before the page is drawn, as the components use it while rendering. Calling
 * loadProfiles hides the page and shows it again: Activity then ends the effects but keeps the
 * state, as when the profiles load.
 */
function openPage(name: PageName, replacements: Parameters<typeof createFakePlatform>[0] = {}) {
  fake = createFakePlatform(replacements);
  setPlatform(fake);
  const draw = (mode: 'hidden' | 'visible') => (
    <TabsProvider>
      <Activity mode={mode}>{settingsPages[name]}</Activity>
    </TabsProvider>
  );
  const { rerender, unmount } = render(draw('visible'));
  const loadProfiles = () => {
    rerender(draw('hidden'));
    rerender(draw('visible'));
  };
  return { unmount, loadProfiles };
}

test('each page opens whatever a file has brought into the settings', () => {
  const names = ['regions', 'localEndpoints', 'excludedRegions', 'potentialProfiles', 'font', 'customConfigFile'];
  const broken = Object.fromEntries(names.map(name => [name, { odd: true }]));
  localStorage.setItem('SORVANTA_SETTINGS', JSON.stringify({ ...broken, port: 'x', maxSockets: [], proxy: 5 }));
  // There is no expectation: the test fails if a page throws while it is drawn.
  for (const name of Object.keys(settingsPages) as PageName[]) openPage(name).unmount();
});

test('every edit is stored and told to the backend', async () => {
  const { loadProfiles } = openPage('General');
  const limit = screen.getByRole<HTMLInputElement>('textbox', { name: 'Maximum number of connections per origin' });
  await userEvent.type(limit, '1a2');
  expect([limit.value, getSetting('maxSockets')]).toEqual(['12', 12]);
  await userEvent.clear(limit);
  expect(getSetting('maxSockets')).toBeUndefined();
  // One message for each edit: the letter is dropped, which leaves 1 and sends it a second time,
  // then come 12 and the emptied field.
  expect(fake.sentOn('MAX_SOCKETS')).toEqual(['1', '1', '12', '']);

  await userEvent.click(screen.getByRole('switch', { name: 'Install updates automatically' }));
  await userEvent.click(screen.getByRole('switch', { name: 'Disable Crash Analytics' }));
  await userEvent.click(screen.getByRole('switch', { name: 'Load regions lazily' }));
  // With nothing stored, updates and lazy loading start as on and the crash switch as off, so one
  // click each gives false, true and false.
  expect([
    fake.sentOn('SET_AUTO_UPDATES'),
    fake.sentOn('DISABLE_CRASH_ANALYTICS'),
    fake.sentOn('SET_LAZY_REGION_LOADING'),
  ]).toEqual([[false], [true], [false]]);

  expect(screen.getAllByText('Not in use yet.')).toHaveLength(2);
  // Hiding the page runs the cleanup of its effects, which is what takes the notices away.
  loadProfiles();
  expect(screen.queryByText('Not in use yet.')).toBeNull();
});

test('in a browser there is nothing to install and nothing to report', () => {
  // The update service is still present in the mock, so it is the platform alone that removes the
  // block.
  openPage('General', { kind: 'browser' });
  expect(screen.queryByText('Updates')).toBeNull();
  expect(screen.getByText('Crash reporting is disabled in browser mode.')).toBeTruthy();
});

test('a connection test shows its own results alone, until the addresses change', async () => {
  openPage('Offline Settings');
  await userEvent.clear(screen.getByRole('textbox', { name: 'DynamoDB Local port' }));
  // Emptying the field stores null, and the request below then falls back on port 8000.
  expect(getSetting('port')).toBeNull();
  const start = screen.getByRole('button', { name: 'Test connection' });
  await userEvent.click(start);
  const [request] = fake.sentOn('TEST_LOCAL_DYNAMODB_CONNECTION');
  expect(request).toMatchObject({ endpoints: ['http://localhost:8000'], region: 'us-east-1' });

  const result = { endpoint: 'http://a', ok: true, latencyMs: 3, service: 'DynamoDB Local', version: '2.1' } as const;
  const answer = (requestId: string) =>
    act(() => fake.emit('TEST_LOCAL_DYNAMODB_CONNECTION_RESULT', { requestId, results: [result] }));
  // An answer with a foreign id must leave the page without results.
  answer('older');
  expect(screen.queryByRole('status')).toBeNull();
  answer(request?.requestId ?? '');
  expect(screen.getByRole('status').textContent).toBe('Connected to http://a in 3 ms: DynamoDB Local (2.1)');
  // Blank entries and the second b drop out of the stored list, and the edit clears the result
  // shown before.
  await userEvent.type(screen.getByRole('textbox', { name: 'DynamoDB-compatible endpoints' }), 'b, c,,b');
  expect(getSetting('localEndpoints')).toEqual(['b', 'c']);
  expect(screen.queryByRole('status')).toBeNull();
});

test('the OpenAI key goes to protected storage, or the page says that it does not last', async () => {
  const { unmount } = openPage('AI');
  // Possible only now, because openPage creates the fake that holds the secrets.
  fake.secretValues.set('openaiApiKey', 'old');
  const field = await screen.findByLabelText<HTMLInputElement>('OpenAI API key');
  expect(field.type).toBe('password');
  // Typing into a disabled field would have no effect, so the test waits until it opens.
  await expect.poll(() => field.disabled).toBe(false);
  await userEvent.clear(field);
  await userEvent.type(field, 'sk-1');
  await expect.poll(() => fake.secretValues.get('openaiApiKey')).toBe('sk-1');
  // The key must not leak into the ordinary settings, which are stored as plain text.
  expect(JSON.stringify({ ...localStorage })).not.toContain('sk-1');
  unmount();

  // Here the write succeeds but reports no protection, and a single typed letter is enough to
  // bring up the warning.
  const write = async () => ({ isProtected: false });
  openPage('AI', { secrets: { read: async () => ({ isProtected: false }), write } });
  const unprotected = await screen.findByLabelText<HTMLInputElement>('OpenAI API key');
  await expect.poll(() => unprotected.disabled).toBe(false);
  await userEvent.type(unprotected, 's');
  await screen.findByText('This system has no protected storage: the key lasts until Sorvanta ends.');
});
