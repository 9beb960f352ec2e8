/*
 * Runs the region code against a fake AWS server and a new home directory for each test, with the
 * real settings store and table cache in between. Tests script what the server replies, start a
 * load or a handler, and then compare the profile, the calls that the server received and the
 * messages collected in `sent`. Loading goes on in the background after its promise has resolved,
 * so tests poll for what must still arrive and wait a short while where nothing more may come.
 * Scripts, calls and messages start afresh each time, but the maps that modules keep in memory do
 * not.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { type FakeAws, startFakeAws } from '../../../../test/support/fakeAws';
import { createHome } from '../../../../test/support/home';
import type { Events, Sends } from '../../../shared/protocol/channels';
import type { ExcludedRegionsChange } from '../../../shared/protocol/connections';
import type { SendFunction } from '../../../shared/protocol/messaging';
import { sendAwsRequestsTo } from '../clients/awsStandIn';
import { StaticCredentials } from '../ManagedCredentials';
import { settingsStore } from '../settings/settingsStore';
import type { AwsProfile } from '../types';
import { candidateRegions, configuredRegions } from './candidateRegions';
import { invalidateEnabledRegions } from './enabledRegions';
import { listRegionTables } from './listRegionTables';
import { loadProfileRegions } from './loadProfileRegions';
import { loadRegionsForProfiles } from './loadRegionsForProfiles';
import { isUsableRegion } from './profileRegions';
import {
  handleChangeExcludedRegions,
  handleOpenedRegionsChanged,
  handleRegionTablesRequest,
  handleSetLazyRegionLoading,
} from './regionHandlers';
import { tableListCache } from './TableListCache';

let aws: FakeAws;
/** Every message to the page, as its channel and what it is about. */
let sent: string[];
/**
 * Not reset in `beforeEach`: the table cache and the answers about enabled regions outlast a test,
 * and a name used twice would find the entries of an earlier one.
 */
let profileCount = 0;

/**
 * Only a message object with a region adds a name, as in `REGION_RESULT us-west-2`.
 * `PROFILE_LOADED` carries a plain string and is recorded as the bare channel.
 */
const send: SendFunction = (channel, ...payload) => {
  const [message] = payload as unknown[] as [Events['PROFILE_LOADED'] | Events['REGION_RESULT'] | undefined];
  const region = typeof message === 'object' && 'region' in message ? ` ${message.region.name}` : '';
  sent.push(`${channel}${region}`);
};

beforeEach(async () => {
  sent = [];
  const home = await createHome();
  vi.stubEnv('HOME', home.directory);
  vi.stubEnv('SORVANTA_DATA_DIR', home.dataDirectory);
  aws = await startFakeAws();
  sendAwsRequestsTo(aws.url);
  // The table name contains the region, so a test can tell from a table which region was asked for
  // it.
  aws.script('ListTables', { reply: ({ region }) => ({ TableNames: [`orders-${region}`] }) });
  // Vitest runs the returned function after the test.
  return async () => {
    sendAwsRequestsTo();
    vi.unstubAllEnvs();
    await aws.close();
    await home.dispose();
  };
});

/** A profile of its own for each test, since much is remembered by name. */
function createProfile(settings: Partial<AwsProfile> = {}): AwsProfile {
  profileCount += 1;
  const credentials = new StaticCredentials({ accessKeyId: `AKIA${profileCount}`, secretAccessKey: 'secret' });
  // The settings come last, so a key given as `undefined` removes a default. Tests use this for a
  // profile without a default region or without credentials.
  return { name: `profile-${profileCount}`, credentials, regions: [], defaultRegion: 'eu-west-1', ...settings };
}

/**
 * Goes through the real handler, which expects both lists; the one that a test leaves out is sent
 * empty.
 */
const exclude = (change: Partial<ExcludedRegionsChange>) =>
  handleChangeExcludedRegions(send)({ sender: { send } }, { added: [], removed: [], ...change });
/**
 * In the order of the calls and with repeats, so it also shows when a region was listed twice.
 */
const listedRegions = () => aws.callsOf('ListTables').map(({ region }) => region);
const tablesOf = ({ regions }: AwsProfile) => Object.fromEntries(regions.map(({ name, tables }) => [name, tables]));
/**
 * Gives unwanted background work 50 ms to show itself. Polling cannot prove that something stays
 * away, since it succeeds at the first look.
 */
const nothingMore = () => new Promise(resolve => setTimeout(resolve, 50));

describe('the regions of a profile', () => {
  // Named regions are trimmed, blank ones dropped, and they win even over an endpoint. Without
  // names an endpoint gets a single region, here the general default, while an AWS profile gets
  // the whole partition of its default region.
  test.each([
    [{ customRegions: [' us-east-1', '', 'eu-west-1'] }, 'us-east-1 eu-west-1'],
    [{ defaultRegion: 'cn-north-1' }, 'cn-north-1 cn-northwest-1'],
    [{ endpointUrl: 'http://localhost:8000', defaultRegion: undefined }, 'us-east-1'],
    [{ endpointUrl: 'http://localhost:8000', customRegions: ['a'] }, 'a'],
  ])('%j', (settings, expected) => {
    expect(configuredRegions(createProfile(settings)).join(' ')).toBe(expected);
  });

  test('are all of the partition unless it names some, and the default one comes first', async () => {
    const regions = await candidateRegions(createProfile());
    // Nothing is excluded yet, so the count is that of the whole partition.
    expect([regions.length, regions[0]]).toEqual([34, 'eu-west-1']);
    await exclude({ added: ['eu-west-1', ' us-east-1 ', ''] });
    const names = ['us-west-1', 'us-east-1', 'eu-west-1', 'us-west-1', 'eu-west-2'];
    // Of the five names, `us-east-1` is excluded despite the blanks around it in the change, and
    // the second `us-west-1` collapses into the first. The default `eu-west-1` is excluded as
    // well, so it is not put in front.
    expect(await candidateRegions(createProfile(), names)).toEqual(['us-west-1', 'eu-west-2']);
  });

  test('are not hidden by what earlier versions excluded on their own', async () => {
    const inherited = ['eu-south-1', 'af-south-1', 'ap-east-1', 'me-south-1', 'us-gov-west-1', 'us-gov-east-1'];
    await settingsStore.setItem('excludedRegions', [...inherited, 'eu-west-1']);
    // `af-south-1` comes through although it is in the stored list, while `eu-west-1`, which is
    // not one of the inherited six, stays excluded.
    expect(await candidateRegions(createProfile(), ['af-south-1', 'eu-west-1'])).toEqual(['af-south-1']);
  });

  test('stay excluded when another page, which does not know of it, changes others', async () => {
    await exclude({ added: ['eu-west-1', 'eu-west-2'] });
    // Both changes start from the same stored list. If each wrote back a whole list of its own,
    // the later write would lose the other change; the expected result contains the effect of
    // both.
    await Promise.all([exclude({ added: ['eu-west-3'] }), exclude({ removed: ['eu-west-2'] })]);
    expect(await settingsStore.getItem('excludedRegions')).toEqual(['eu-west-1', 'eu-west-3']);
  });
});

describe('regions that the account must ask for', () => {
  // One of each kind: only `af-south-1` needs opting in, and its presence is what makes the code
  // send `ListRegions` at all.
  const customRegions = ['eu-west-1', 'af-south-1'];

  test('are not listed when it has not, and AWS is asked once for all profiles of that name', async () => {
    const profile = createProfile({ customRegions });
    // The copy has the same name but its own array of regions. The second load finds the promise
    // of the first, which is stored before AWS has answered, so tables are listed twice but
    // enabled regions are asked for once.
    await Promise.all([loadProfileRegions(profile), loadProfileRegions({ ...profile, regions: [] })]);
    expect(profile.regions).toMatchObject([{ name: 'eu-west-1' }, { name: 'af-south-1', disabled: true, empty: true }]);
    expect(listedRegions()).toEqual(['eu-west-1', 'eu-west-1']);
    expect(aws.callsOf('ListRegions')).toHaveLength(1);
    // Without this the kept answer would serve the next load too, and the count would stay at one.
    invalidateEnabledRegions(profile.name);
    await loadProfileRegions(profile);
    expect(aws.callsOf('ListRegions')).toHaveLength(2);
  });

  test('are listed when AWS does not tell, and it is asked again the next time', async () => {
    // One refusal is enough because this request is made without retries. The failed answer is
    // then dropped, so the second load asks again and gets the server's usual reply, in which
    // `af-south-1` is not enabled.
    aws.script('ListRegions', { times: 1, error: { code: 'AccessDeniedException', status: 403 } });
    const profile = createProfile({ customRegions });
    await loadProfileRegions(profile);
    expect(tablesOf(profile)).toHaveProperty('af-south-1', ['orders-af-south-1']);
    await loadProfileRegions(profile);
    expect(profile.regions[1]).toMatchObject({ disabled: true });
  });

  test('an answer that was under way when the profile changed is not kept', async () => {
    // This late answer says that `af-south-1` is enabled, unlike the usual reply, so the outcome
    // shows which of the two a load has used.
    aws.script('ListRegions', { times: 1, delayMs: 100, reply: { Regions: [{ RegionName: 'af-south-1' }] } });
    const profile = createProfile({ customRegions });
    const loading = loadProfileRegions(profile);
    // The request must be under way before the answer is invalidated; otherwise there would be
    // nothing to forget. The load that waits for it still uses it, and the next one asks anew.
    await expect.poll(() => aws.callsOf('ListRegions')).toHaveLength(1);
    invalidateEnabledRegions(profile.name);
    await loading;
    expect(profile.regions[1]).not.toHaveProperty('disabled');
    await loadProfileRegions(profile);
    expect(profile.regions[1]).toMatchObject({ disabled: true });
  });
});

describe('listing tables', () => {
  test('follows all pages', async () => {
    aws.clearScripts();
    // Each pair is a table name and the token for the next page. The third page has no token,
    // which ends the list, and repeats `b`, which must appear once in the result.
    for (const [name, next] of [['a', 'a'], ['b', 'b'], ['b']]) {
      aws.script('ListTables', { times: 1, reply: { TableNames: [name], LastEvaluatedTableName: next } });
    }
    const { tables } = await listRegionTables(createProfile(), 'us-east-1');
    expect(tables).toEqual(['a', 'b']);
    expect(aws.callsOf('ListTables').map(({ input }) => input.ExclusiveStartTableName)).toEqual([undefined, 'a', 'b']);
  });

  test('gives up a list that never ends', async () => {
    aws.clearScripts();
    let name = 0;
    // Each page has a new token, so the paginator's stop on a repeated token does not help. Page
    // 251 goes over the limit before its name is added, hence 250 names in the message, and the
    // region gets none of them.
    const nextPage = () => ({ TableNames: [`${++name}`], LastEvaluatedTableName: `${name}` });
    aws.script('ListTables', { reply: nextPage });
    const { tables, error } = await listRegionTables(createProfile(), 'us-east-1');
    expect({ tables, hint: error?.hint }).toEqual({
      tables: [],
      hint: 'The list of tables did not end after 250 names.',
    });
  });

  test('takes nothing but names for names', async () => {
    aws.clearScripts();
    // A single entry that is not text fails the whole listing, so the valid `orders` is not kept
    // either.
    aws.script('ListTables', { reply: { TableNames: ['orders', { name: 'users' }] } });
    const { tables, error } = await listRegionTables(createProfile(), 'us-east-1');
    expect(tables).toEqual([]);
    expect(error?.hint).toContain('something else than a list of table names');
  });

  test('of a profile without keys fails and asks nobody', async () => {
    const region = await listRegionTables(createProfile({ credentials: undefined }), 'us-east-1');
    expect(region).toMatchObject({ tables: [], error: { code: 'AWS_CREDENTIALS_INVALID', region: 'us-east-1' } });
    expect(aws.calls).toEqual([]);
  });

  test('keeps the known tables of a region that fails', async () => {
    const profile = createProfile({ customRegions: ['us-west-1', 'us-west-2'] });
    await loadProfileRegions(profile);
    aws.clearScripts();
    // Only `us-west-2` fails, and with status 500. It is not the profile's default region, so it
    // is not retried.
    aws.script('ListTables', { when: ({ region }) => region === 'us-west-2', error: { code: 'Nope', status: 500 } });
    aws.script('ListTables', { reply: { TableNames: ['new'] } });
    await loadProfileRegions(profile);
    expect(tablesOf(profile)).toEqual({ 'us-west-1': ['new'], 'us-west-2': ['orders-us-west-2'] });
    expect(profile.regions[1]).toMatchObject({
      stale: true,
      staleReason: 'Could not refresh region us-west-2; showing last known tables.',
      error: { request: { statusCode: 500 } },
    });
    // The second region has an error but is still usable, because it is stale and has a table
    // left. With an error and no tables it would not be.
    expect(profile.regions.map(isUsableRegion)).toEqual([true, true]);
  });

  test('stops when told to, and nothing of it is remembered', async () => {
    const profile = createProfile({ customRegions: ['us-west-1', 'us-west-2'] });
    aws.clearScripts();
    aws.script('ListTables', { when: ({ region }) => region === 'us-west-2', hang: 'before' });
    const controller = new AbortController();
    // The first region to arrive ends the pass while `us-west-2` still hangs. The signal's reason
    // must then reach the caller instead of becoming an error of the region or the profile.
    const onRegion = vi.fn(() => controller.abort(new Error('The profile was reloaded.')));
    const loading = loadProfileRegions(profile, { signal: controller.signal, onRegion });
    await expect(loading).rejects.toThrow('The profile was reloaded.');
    await nothingMore();
    expect(onRegion).toHaveBeenCalledOnce();
    expect(profile.error).toBeUndefined();
    expect(await tableListCache.get(profile.name, 'us-west-2')).toBeUndefined();
  });

  test('that cannot even begin is the error of the profile', async () => {
    // Only the next read of a setting fails. It comes before any region is listed, and as no
    // signal is passed, the load resolves and leaves the failure in `profile.error`.
    vi.spyOn(settingsStore, 'getItem').mockRejectedValueOnce(new Error('The disk is gone.'));
    const profile = createProfile();
    await loadProfileRegions(profile);
    expect(profile.error).toMatchObject({ operation: 'load-profile', cause: { message: 'The disk is gone.' } });
  });
});

describe('loading many profiles', () => {
  const customRegions = ['us-west-1', 'us-west-2', 'eu-west-1', 'eu-west-2'];

  test('lists the first region, then only those in use, and shows remembered tables at once', async () => {
    const profile = createProfile({ customRegions });
    // `gone` is not among the profile's regions, so it is left out of what is listed in the
    // background.
    const opened = { profileKey: profile.name, regions: ['us-west-2', 'gone'] };
    await handleOpenedRegionsChanged(send)({ sender: { send } }, opened);
    await loadRegionsForProfiles([profile], send);
    expect(sent).toEqual(['PROFILE_LOADED']);
    expect(listedRegions()).toEqual(['eu-west-1']);
    // The default `eu-west-1` was moved to the front, so `us-west-1` is second. It is neither
    // opened nor remembered and stays pending.
    expect(profile.regions[1]).toEqual({ name: 'us-west-1', tables: [], pending: true });
    await expect.poll(() => sent).toEqual(['PROFILE_LOADED', 'REGION_RESULT us-west-2']);

    aws.clearScripts();
    // The delay keeps the new tables away long enough for the remembered ones to be seen first.
    aws.script('ListTables', { delayMs: 50, reply: { TableNames: ['new'] } });
    const restarted = { ...profile, regions: [] };
    await loadRegionsForProfiles([restarted], send);
    expect(tablesOf(restarted)).toMatchObject({ 'eu-west-1': ['orders-eu-west-1'], 'us-west-2': ['orders-us-west-2'] });
    expect(restarted.regions[0]).toMatchObject({ cached: true, listedAt: expect.stringMatching(/Z$/) });
    // The first three messages are the two from before and the new `PROFILE_LOADED`. Both regions
    // are now listed in the background, since the first one has remembered tables, and they may
    // arrive in either order.
    await expect.poll(() => sent.slice(3).sort()).toEqual(['REGION_RESULT eu-west-1', 'REGION_RESULT us-west-2']);
    expect(tablesOf(restarted)).toMatchObject({ 'eu-west-1': ['new'], 'us-west-2': ['new'] });
    // A listed region replaces the remembered one as a whole, and the mark goes with it.
    expect(restarted.regions[0]).not.toHaveProperty('cached');
  });

  test('lists everything for a full scan', async () => {
    const profile = createProfile({ customRegions });
    await loadRegionsForProfiles([profile], send, { fullScan: true });
    // One `PROFILE_LOADED` and a `REGION_RESULT` for each of the three regions besides the first.
    await expect.poll(() => sent).toHaveLength(4);
    expect(profile.regions.map(({ name, pending }) => [name, pending])).toEqual(
      ['eu-west-1', 'us-west-1', 'us-west-2', 'eu-west-2'].map(name => [name, undefined]),
    );
  });

  test('lists everything before it reports the profile when the user wants all regions', async () => {
    await handleSetLazyRegionLoading(send)({ sender: { send } }, false);
    const profile = createProfile({ customRegions });
    await loadRegionsForProfiles([profile, createProfile({ customRegions: ['us-east-1'] })], send);
    expect(sent).toEqual(['PROFILE_LOADED', 'PROFILE_LOADED']);
    // Only the first region is there when the profile is reported, and the others are not even
    // shown as pending. They come together, followed by one `PROFILE_RESULT`.
    expect(tablesOf(profile)).toEqual({ 'eu-west-1': ['orders-eu-west-1'] });
    await expect.poll(() => sent.slice(2)).toEqual(['PROFILE_RESULT']);
    expect(Object.keys(tablesOf(profile))).toHaveLength(4);
    await nothingMore();
    // The second profile has a single region, so nothing is left to list for it and it sends no
    // `PROFILE_RESULT`.
    expect(sent).toHaveLength(3);
  });

  test('can be ended while it goes on in the background', async () => {
    const controller = new AbortController();
    const profile = createProfile();
    await loadRegionsForProfiles([profile], send, { fullScan: true, signal: controller.signal });
    // Comes right after the first region is done, before any other has been sent. The background
    // work rejects with this reason, which is neither logged as an error nor recorded in the
    // profile.
    controller.abort(new Error('Loaded again.'));
    await nothingMore();
    expect(sent).toEqual(['PROFILE_LOADED']);
    expect(profile.error).toBeUndefined();
  });
});

test('opened regions that change at the same time are all stored', async () => {
  const open = handleOpenedRegionsChanged(send);
  const change = (profileKey: string, regions: string[]) => open({ sender: { send } }, { profileKey, regions });
  // The changes run one after the other in the order of these calls, each reading what the last
  // one wrote. So `c` is stored first and then deleted by its empty list, and `a` keeps one `x`
  // without the repeat and the blank.
  await Promise.all([change('a', ['x', 'x', ' ']), change('b', ['y']), change('c', ['z']), change('c', [])]);
  expect(await settingsStore.getItem('openedRegions')).toEqual({ a: ['x'], b: ['y'] });
});

test('the page can ask for one region', async () => {
  const loadRegion = vi.fn().mockRejectedValue(new Error('No.'));
  const ask = handleRegionTablesRequest({ loadRegion });
  const requests = [{ profileName: 'a', region: 'x', force: 1 }, { profileName: 'a' }, undefined];
  // The loader rejects, yet the loop goes on, because the handler catches the error. The cast lets
  // the malformed requests past the type check; only the first has both names, and its `1` arrives
  // as `true`.
  for (const request of requests) await ask({ sender: { send } }, request as Sends['REGION_TABLES_REQUEST']);
  expect(loadRegion.mock.calls).toEqual([['a', 'x', { force: true }]]);
});
