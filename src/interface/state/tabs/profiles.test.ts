/*
 * Tests how profiles, their regions and the tables in them reach the state, by sending actions
 * through the real reducer and reading the store. A fake platform records the messages that the
 * handlers send, so a test can check both the new state and the requests that went out. Answers
 * from the other side are played by dispatching result actions by hand. The order of dispatches
 * therefore matters: profiles come first, then a tab, then what happens to them.
 */
import { beforeEach, expect, test } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type { ProfileLoadErrorRecord, ProfileSummary, ReloadProfileResult } from '../../../shared/protocol/connections';
import { setPlatform } from '../../platform';
import { createStore, type Store } from '../../utils/createStore';
import { setSetting } from '../../utils/SettingsProvider';
import type { TabsAction } from './actions';
import { profileStatusOf } from './profileStatus';
import { regionTimeout } from './receiveRegion';
import { getAllTables } from './selectors';
import { createTabsState } from './TabsContext';
import { tabsReducer } from './tabsReducer';
import type { TabRecord, TabsState } from './types';

/**
 * A table path joins profile, region and table name with #; the profiles and regions set up below
 * must use the same names for the tab to find its table.
 */
const ORDERS = 'dev#eu-west-1#Orders';
const tables = [{ tableName: 'Orders' }];
const failure: ProfileLoadErrorRecord = regionTimeout('dev', 'eu-west-1');

let fake: FakePlatform;
let store: Store<TabsState, TabsAction>;

// A new platform and store for each test let fake.sent start empty, which the exact comparison of
// sent messages further down relies on.
beforeEach(() => {
  localStorage.clear();
  fake = createFakePlatform();
  setPlatform(fake);
  store = createStore(tabsReducer, createTabsState());
});

/**
 * Without further facts the profile counts as ready, since nothing in it signals an error, a
 * sign-in or a wait.
 */
function profile(name: string, facts: Partial<ProfileSummary> = {}): ProfileSummary {
  return { name, regions: [], sso: false, authenticationRequired: false, localEndpoint: false, ...facts };
}

/**
 * Looks the tab up anew at each call, because handlers replace tab records instead of changing
 * them; a record kept from before a dispatch would be out of date.
 */
function selectedTab(): TabRecord {
  const { tabs, selectedTabKey } = store.getState();
  return tabs.find(tab => tab.key === selectedTabKey)!;
}

// The default is prod, which is not the first in the list, so choosing it shows that the setting
// counts. If prod failed, dev is the first ready one. If all failed, no usable profile is left and
// the choice falls back to the first of the whole list, again dev.
test.each([
  { fault: 'ignores the default profile', failed: [], chosen: 'prod' },
  { fault: 'chooses a failed default profile', failed: ['prod'], chosen: 'dev' },
  { fault: 'shows nothing when every profile failed', failed: ['dev', 'prod', 'test'], chosen: 'dev' },
])('the selected tab never $fault', ({ failed, chosen }) => {
  setSetting('defaultProfile', 'prod');
  const payload = ['dev', 'prod', 'test'].map(name => profile(name, failed.includes(name) ? { error: failure } : {}));
  store.dispatch({ type: 'PROFILES_RESULT', payload });
  expect(selectedTab().profileName).toBe(chosen);
  expect(store.getState().isProfilesLoading).toBe(false);
});

test('after a reload the selected tab stays with its profile, as long as there is one', () => {
  const load = (...names: string[]) =>
    store.dispatch({ type: 'PROFILES_RESULT', payload: names.map(name => profile(name)) });
  load('dev', 'prod', 'test');
  store.dispatch({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName: 'test' });
  // Empties the list of profiles but leaves the tab its profileName, and by that name the next
  // result finds test again.
  store.dispatch({ type: 'PROFILES_REQUEST' });
  load('dev', 'prod', 'test');
  expect(selectedTab().profileName).toBe('test');
  // Now test is missing from the result, so a profile is chosen afresh: with no default set here,
  // the first ready one, dev.
  load('dev', 'prod');
  expect(selectedTab().profileName).toBe('dev');
});

test('a profile that loads late is connecting, and keeps its place when it comes', () => {
  const waiting = { authenticationRequired: true, sso: true };
  const payload = [profile('a', waiting), profile('b', { connecting: true }), profile('c'), profile('d')];
  store.dispatch({ type: 'PROFILES_RESULT', payload });
  // Neither a, which is signed out, nor b, which is still connecting, is open, so c is the first
  // that can be worked with.
  expect(selectedTab().profileName).toBe('c');
  const statuses = () => store.getState().profiles.map(known => `${known.name} ${profileStatusOf(known).status}`);
  expect(statuses()).toEqual(['a signed-out', 'b connecting', 'c ready', 'd ready']);
  // As b was known to be connecting, its record is replaced in place. Otherwise it would move to
  // the end, giving a, c, d, b.
  store.dispatch({ type: 'PROFILE_RESULT', profile: profile('b') });
  expect(statuses()).toEqual(['a signed-out', 'b ready', 'c ready', 'd ready']);
});

test('what is learned about a profile adds to what is known, secrets excepted', () => {
  const regions = [{ name: 'eu-west-1', tables }];
  store.dispatch({ type: 'PROFILES_RESULT', payload: [profile('dev', { regions }), profile('prod')] });
  store.dispatch({ type: 'PROFILE_RESULT', profile: { name: 'dev', error: failure, credentials: { key: 'k' } } });
  // Here dev was not connecting, so its new record goes behind prod.
  expect(store.getState().profiles.map(({ name }) => name)).toEqual(['prod', 'dev']);
  // The regions survive because the result did not mention them. toEqual passes over properties
  // that are undefined but would report credentials if they had been kept.
  expect(store.getState().profiles[1]).toEqual({ ...profile('dev', { regions }), error: failure });
  // A result without an error clears the earlier one, while regions that it leaves out remain.
  store.dispatch({ type: 'PROFILE_RESULT', profile: { name: 'dev', authenticationRequired: true } });
  expect(store.getState().profiles[1]).toMatchObject({ regions, error: undefined, authenticationRequired: true });
});

// Only a region that lists the table leads to a request for its details. An empty list, a failure
// and a timeout each end the wait with an error of their own.
test.each([
  { answer: { tables }, request: true, schemaError: undefined },
  { answer: { tables: [] }, request: false, schemaError: { code: 'TABLE_NOT_FOUND' } },
  { answer: { tables: [], error: failure }, request: false, schemaError: failure },
  { answer: 'none in time' as const, request: false, schemaError: { code: 'AWS_CONNECT_TIMEOUT' } },
])('a table waits until its region has listed its tables: $answer', ({ answer, request, schemaError }) => {
  const regions = [{ name: 'eu-west-1', tables: [], pending: true }];
  store.dispatch({ type: 'PROFILES_RESULT', payload: [profile('dev', { regions })] });
  store.dispatch({ type: 'NEW_TAB', tablePath: ORDERS });
  // Compares the whole list of messages, so it also proves that no table details were requested
  // while the region is still pending.
  expect(fake.sent).toEqual([
    { channel: 'REGION_TABLES_REQUEST', payload: { profileName: 'dev', region: 'eu-west-1', force: false } },
  ]);
  expect(store.getState().profiles[0]?.regions[0]?.loading).toBe(true);

  store.dispatch(
    answer === 'none in time'
      ? { type: 'REGION_TABLES_TIMED_OUT', profileName: 'dev', region: 'eu-west-1' }
      : { type: 'REGION_RESULT', payload: { profileName: 'dev', region: { name: 'eu-west-1', ...answer } } },
  );
  expect(fake.sentOn('TABLE_DETAILS_REQUEST')).toHaveLength(request ? 1 : 0);
  expect(selectedTab().isSchemaLoading).toBe(request);
  if (schemaError) expect(selectedTab().schemaError).toMatchObject(schemaError);

  // Once the region has answered or timed out, a late timeout must change nothing; toBe demands
  // the very same state object, not just an equal one.
  const settled = store.getState();
  store.dispatch({ type: 'REGION_TABLES_TIMED_OUT', profileName: 'dev', region: 'eu-west-1' });
  expect(store.getState()).toBe(settled);
});

const region = { name: 'eu-west-1', tables };

// An empty table list alone does not prove that the table is gone: with pending set the region has
// yet to answer, so the tab gets no reason. Without pending the same empty list means that the
// table no longer exists.
test.each([
  { after: 'the table is still there', regions: [region], staleReason: undefined },
  {
    after: 'its region has not listed its tables',
    regions: [{ ...region, tables: [], pending: true }],
    staleReason: undefined,
  },
  {
    after: 'its region failed',
    regions: [{ ...region, stale: true }],
    staleReason: 'Region eu-west-1 could not be refreshed.',
  },
  {
    after: 'the table is gone',
    regions: [{ ...region, tables: [] }],
    staleReason: 'Table Orders no longer exists in eu-west-1. The open tab was kept.',
  },
  {
    after: 'its region is gone',
    regions: [],
    staleReason: 'Region eu-west-1 is no longer available for this profile. The open tab was kept.',
  },
])('a reloaded profile keeps its tabs and says that $after', ({ regions, staleReason }) => {
  store.dispatch({ type: 'PROFILES_RESULT', payload: [profile('dev', { regions: [region] })] });
  store.dispatch({ type: 'NEW_TAB', tablePath: ORDERS });
  const Table = { TableName: 'Orders', KeySchema: [], AttributeDefinitions: [] };
  // Gives the tab a loaded schema before the reload, so the second request counted below is a
  // renewal and not a first load.
  store.dispatch({ type: 'TABLE_DETAILS_RESULT', payload: { path: ORDERS, key: selectedTab().key, Table } });
  reload({
    status: 'success',
    profileName: 'dev',
    profile: profile('dev', { regions }),
    partial: false,
    failedRegions: [],
  });
  // One request came from opening the tab, the other from the reload, and it is expected even when
  // the table or its region is gone.
  expect(fake.sentOn('TABLE_DETAILS_REQUEST'), 'also when it was made anew').toHaveLength(2);
  expect(selectedTab()).toMatchObject({ tablePath: ORDERS, stale: staleReason !== undefined });
  expect(selectedTab().staleReason).toBe(staleReason);
  expect(store.getState().reloadingProfileNames).toEqual([]);
});

test('a failed reload keeps what was known; a cancelled one leaves no trace', () => {
  store.dispatch({ type: 'PROFILES_RESULT', payload: [profile('dev', { regions: [region] })] });
  store.dispatch({ type: 'NEW_TAB', tablePath: ORDERS });
  const failed = { status: 'error', profileName: 'dev', message: 'No code' } as const;
  // A cancelled reload must leave neither an error for the profile nor a stale mark on the tab.
  reload({ ...failed, code: 'RELOAD_CANCELLED' });
  expect(store.getState().profileReloadErrors).toEqual({});
  expect(selectedTab().stale).toBeUndefined();

  reload({ ...failed, code: 'MFA_REQUIRED', mfaSerial: 'arn:mfa' });
  const marks = { stale: true, staleReason: 'No code' };
  expect(store.getState()).toMatchObject({
    profileReloadErrors: { dev: 'No code' },
    profiles: [{ regions: [region], ...marks }],
  });
  // Both the tab that the store began with and the new one belong to dev, so both are marked.
  expect(store.getState().tabs).toMatchObject([marks, marks]);
  // Only the selected tab, the second, asks for the code; isProfileReload sets this question apart
  // from that of an ordinary sign-in.
  expect(store.getState().tabs.map(tab => tab.mfaDetails)).toEqual([
    undefined,
    { profileName: 'dev', mfaSerial: 'arn:mfa', isProfileReload: true },
  ]);
  // Asking again removes the earlier error at once, before any result is there.
  store.dispatch({ type: 'RELOAD_PROFILE_REQUESTED', profileName: 'dev' });
  expect(store.getState()).toMatchObject({ reloadingProfileNames: ['dev'], profileReloadErrors: {} });
});

/**
 * Sends the request first, as in real use, so that the profile is listed as reloading when the
 * result arrives.
 */
function reload(payload: ReloadProfileResult): void {
  store.dispatch({ type: 'RELOAD_PROFILE_REQUESTED', profileName: payload.profileName });
  store.dispatch({ type: 'RELOAD_PROFILE_RESULT', payload });
}

test('a new table is listed once, also when its region has reported it before', () => {
  const regions = [
    { name: 'eu-west-1', tables },
    { name: 'us-east-1', tables: [], disabled: true },
  ];
  store.dispatch({ type: 'PROFILES_RESULT', payload: [profile('dev', { regions })] });
  store.dispatch({ type: 'ADD_TABLE', tablePath: ORDERS });
  // The region eu-north-1 is not among those of the profile, yet its new table must be listed too.
  store.dispatch({ type: 'ADD_TABLE', tablePath: 'dev#eu-north-1#New' });
  const all = getAllTables(store.getState());
  expect(all.map(table => table.tablePath)).toEqual([ORDERS, 'dev#eu-north-1#New']);
  store.dispatch({ type: 'NEW_TAB' });
  // Opening a tab leaves the tables as they were, so the same array must come back; a new one with
  // equal content would fail here.
  expect(getAllTables(store.getState())).toBe(all);
});
