/*
 * Feeds missing, broken and out-of-range values to the helpers for settings, fetching options,
 * theme and capacity, and checks what they make of them. Most tests plant a text straight in
 * localStorage, call a helper, and then look at its answer or at what storage holds afterwards.
 * Storage is emptied and a new fake platform set before each test, so nothing carries over.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../test/support/fakePlatform';
import { setPlatform } from '../platform';
import { getFetchingOptions, getStreamRequestOptions } from './fetchingOptions';
import { consumedCapacityOf, formatCapacity, scannedCountOf } from './fetchStats';
import { getSetting, setSetting } from './SettingsProvider';
import { isDarkTheme, isFollowingOsTheme, setOsTheme } from './theme';

let fake: FakePlatform;

beforeEach(() => {
  localStorage.clear();
  fake = createFakePlatform();
  setPlatform(fake);
});

test.each(['{"port":', '[1]', '7', 'null'])('settings stored as %s read as the defaults', stored => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  localStorage.setItem('SORVANTA_SETTINGS', stored);
  expect(getSetting('port')).toBe(8000);
  setSetting('maxSockets', 9);
  setSetting('port', 4566);
  expect([getSetting('port'), getSetting('maxSockets')]).toEqual([4566, 9]);
  setSetting('port', undefined);
  setSetting('maxSockets', undefined);
  expect([getSetting('port'), getSetting('maxSockets')]).toEqual([8000, undefined]);
  // Only the first text fails to parse; the other three parse to something that is no record and
  // pass in silence. Nine calls bring two warnings, not nine, since the later ones find readable
  // text.
  expect(warn).toHaveBeenCalledTimes(stored === '{"port":' ? 2 : 0);
  warn.mockRestore();
});

test('the OpenAI key lives in protected storage alone, also one that an earlier version left behind', async () => {
  localStorage.setItem('SORVANTA_SETTINGS', '{"openaiApiKey":"old","port":1}');
  // Reading is what moves the key: this call returns the old one and leaves it in protected
  // storage, while port stays in the JSON text.
  await expect(getSetting('openaiApiKey')).resolves.toBe('old');
  expect(fake.secretValues.get('openaiApiKey')).toBe('old');
  expect(getSetting('port')).toBe(1);
  await setSetting('openaiApiKey', 'new');
  await expect(getSetting('openaiApiKey')).resolves.toBe('new');
  expect(localStorage.getItem('SORVANTA_SETTINGS')).not.toMatch(/old|new/);
  await setSetting('openaiApiKey', undefined);
  await expect(getSetting('openaiApiKey')).resolves.toBeUndefined();
});

test('fetching options that cannot serve are replaced one by one', () => {
  const defaults = getFetchingOptions();
  expect(defaults).toMatchObject({ paginationLimit: 100, checked: true, autoRefreshInterval: 10 });
  expect(JSON.parse(localStorage.getItem('filterValues')!)).toEqual(defaults);

  const stored = { paginationLimit: '0', maxStreamPages: '12 pages', autoRefreshInterval: 1, maxScannedItems: -3 };
  localStorage.setItem('filterValues', JSON.stringify(stored));
  // '0' and -3 give way to the defaults, '12 pages' keeps its leading 12, and 1 is raised to 2. A
  // missing checked reads as false, although it is true when nothing at all is stored.
  const corrected = { ...defaults, checked: false, maxStreamPages: 12, autoRefreshInterval: 2 };
  expect(getFetchingOptions()).toEqual(corrected);
  expect(getStreamRequestOptions()).toMatchObject({ disableStream: true, maxStreamDurationMs: 60_000 });
});

// An unknown name such as 'solarized' counts as a choice of light, so a dark system does not
// change it.
test.each([
  { user: undefined, system: 'dark', isDark: true, isFollowing: true },
  { user: 'follow_os_setting', system: 'light', isDark: false, isFollowing: true },
  { user: 'dark', system: 'light', isDark: true, isFollowing: false },
  { user: 'solarized', system: 'dark', isDark: false, isFollowing: false },
] as const)(
  'the user chose $user, the system prefers $system: dark is $isDark',
  ({ user, system, isDark, isFollowing }) => {
    if (user) localStorage.setItem('user_theme', user);
    expect(setOsTheme(system)).toBe(isDark);
    expect([isDarkTheme(), isFollowingOsTheme()]).toEqual([isDark, isFollowing]);
    // Storing the system's preference must leave the user's choice alone, even when there is none.
    expect(localStorage.getItem('user_theme')).toBe(user ?? null);
  },
);

test('what a page cost is taken from the best figure there is', () => {
  const stats = { miliseconds: 0, bytes: 0, pages: 1, matchedItems: 0, scannedItems: 0, elapsedMilliseconds: 0 };
  const cost = (consumedCapacity: number, ConsumedCapacity: object) =>
    consumedCapacityOf({ data: { ConsumedCapacity }, stats: { ...stats, consumedCapacity } });
  // A figure above zero in the stats wins over the 5 of the response; zero gives way to it.
  expect(cost(2, { CapacityUnits: 5 })).toBe(2);
  expect(cost(0, { ReadCapacityUnits: 5 })).toBe(5);
  // A list is summed, and an element without units adds nothing: 1 + 0.5 + 0 = 1.5.
  expect(cost(0, [{ CapacityUnits: 1 }, { ReadCapacityUnits: 0.5 }, {}])).toBe(1.5);
  // Here zero is a real answer: Count 0 wins over the one item in the list.
  expect([scannedCountOf({ data: { Count: 0, Items: [{}] } }), scannedCountOf({ data: { Items: [{}] } })]).toEqual([
    0, 1,
  ]);
  expect([2.5, 0.125, Infinity].map(formatCapacity)).toEqual(['2.5', '0.13', '0']);
});
