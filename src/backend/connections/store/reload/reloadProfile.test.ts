/*
 * Runs reloads through a whole backend session, with scripted AWS answers and AWS files that the
 * tests rewrite. A test loads the profiles, changes a file, a script or a setting, asks for a
 * reload, and checks both the message to the page and what the store holds. The session variable
 * is shared with the helpers and the cleanup, so a test has to set it first.
 */
import { writeFile } from 'node:fs/promises';
import { afterEach, expect, test, vi } from 'vitest';
import { type BackendSession, keysSection, startBackendSession } from '../../../../../test/support/backendSession';
import { startTableServer } from '../../../../../test/support/tableServer';
import type { ReloadProfileRequest } from '../../../../shared/protocol/connections';
import { settingsStore } from '../../settings/settingsStore';

let session: BackendSession;
afterEach(async () => {
  // A spy on the shared settings store would otherwise carry over into the next test.
  vi.restoreAllMocks();
  await session.dispose();
});

async function reload(profileName: string, request: Omit<ReloadProfileRequest, 'profileName'> = {}) {
  // Gives the last result sent so far, which is not the request's own when that was turned away.
  await session.send('RELOAD_PROFILE_REQUEST', { profileName, ...request });
  return session.eventsOn('RELOAD_PROFILE_RESULT').at(-1);
}

/** Lets the tables of these regions come, and those of all others fail. */
function listOnly(...regions: string[]): void {
  // Earlier scripts would still answer if they stayed. Called without names, the condition below
  // never holds and every listing fails.
  session.aws.clearScripts();
  session.aws.script('ListTables', {
    when: ({ region = '' }) => regions.includes(region),
    reply: { TableNames: ['new'] },
  });
  session.aws.script('ListTables', { error: { code: 'InternalFailure', status: 500 } });
}

test('a reload that fails in some regions keeps their tables, however often', async () => {
  // The region that will fail stands in the middle, so the test also sees that the order is kept.
  const regions = 'custom_regions = eu-west-1, eu-west-2, eu-west-3\n';
  session = await startBackendSession({ credentials: keysSection('partly') + regions });
  await session.load();
  await reload('partly');
  // Index 1 is eu-west-2. Its table name is remembered to tell the old table from the scripted
  // "new".
  const known = session.store.profiles.get('partly')?.regions[1]?.tables[0];
  listOnly('eu-west-1', 'eu-west-3');
  // The second pass starts from a region that is itself carried over and stale, and its tables
  // must survive that too.
  for (let attempt = 0; attempt < 2; attempt += 1) {
    expect(await reload('partly')).toMatchObject({
      status: 'success',
      partial: true,
      failedRegions: ['eu-west-2'],
      profile: {
        stale: true,
        staleReason: 'Some regions could not be refreshed: eu-west-2.',
        regions: [
          { tables: [{ tableName: 'new' }] },
          {
            name: 'eu-west-2',
            tables: [{ tableName: known }],
            stale: true,
            staleReason: 'Could not refresh region eu-west-2; showing last known tables.',
          },
          { tables: [{ tableName: 'new' }] },
        ],
      },
    });
  }
  // The kept table has to belong to the merged profile, not to the one that was replaced.
  const table = session.store.getTableByPath(`partly#eu-west-2#${known}`);
  expect(table?.profile).toBe(session.store.profiles.get('partly'));

  // With no region left to list, the reload fails as a whole: the same table object is still
  // found, and only the stale marks change.
  listOnly();
  const message = 'No regions could be refreshed for profile partly. Last known tables were kept.';
  expect(await reload('partly')).toMatchObject({ code: 'RELOAD_FAILED', message });
  expect(session.store.getTableByPath(`partly#eu-west-2#${known}`)).toBe(table);
  expect(session.store.profiles.get('partly')).toMatchObject({ stale: true, staleReason: message });
});

test('a table that is in use goes on with the credentials that a reload brings', async () => {
  session = await startBackendSession({ credentials: keysSection('rotated') });
  const { regions = [] } = (await session.load()).get('rotated') ?? {};
  const [region] = regions.filter(({ tables }) => tables.length > 0);
  const table = session.store.getTableByPath(`rotated#${region?.name}#${region?.tables[0]?.tableName}`);
  // The file gets the new key while the old one expires, so a successful reload has to use
  // AKIANEW.
  await writeFile(session.home.path('.aws/credentials'), keysSection('rotated').replace('AKIAROTATED', 'AKIANEW'));
  session.aws.expire('AKIAROTATED');
  expect(await reload('rotated')).toMatchObject({ status: 'success' });
  // This table was looked up before the reload, so its client must come to the new key without a
  // new lookup.
  await table?.sdk.listTables({});
  expect(session.aws.callsOf('ListTables').at(-1)?.accessKeyId).toBe('AKIANEW');
});

test('a reload that never gets to the regions is no success', async () => {
  session = await startBackendSession({ credentials: keysSection('whole') });
  await session.load();
  // Only the read of the excluded regions fails; any other key reads as undefined.
  vi.spyOn(settingsStore, 'getItem').mockImplementation(async key => {
    if (key === 'excludedRegions') throw new Error('The stored value is damaged.');
  });
  expect(await reload('whole')).toMatchObject({ status: 'error', code: 'RELOAD_FAILED' });
  expect(session.store.profiles.get('whole')?.regions).not.toEqual([]);
});

test('a reload asks for an MFA code, and takes the profiles along that waited', async () => {
  // The profile "behind" has no keys of its own and depends on "device", which needs a code.
  session = await startBackendSession({
    credentials: keysSection('device'),
    config: `[profile device]\nmfa_serial = arn:me\n[profile behind]\nsource_profile = device\n`,
  });
  await session.load();
  expect(await reload('device')).toMatchObject({ code: 'MFA_REQUIRED', mfaSerial: 'arn:me' });
  expect(await reload('device', { mfaCode: '123456' })).toMatchObject({ status: 'success', partial: false });
  // The reload result names only "device". Its dependent is resolved without being awaited and
  // reports by its own message.
  await session.eventOn('PROFILE_RESULT', result => result.name === 'behind' && 'regions' in result);
  // The next session is requested with the keys of the file, not with the session that the reload opened.
  expect(await reload('device')).toMatchObject({ code: 'MFA_REQUIRED' });
  // A code that comes by this message instead of a reload must also clear the stale reason that
  // the failed reload left.
  await session.send('MFA_CODE', { profileName: 'device', mfa: '123456' });
  expect(session.store.profiles.get('device')?.staleReason).toBeUndefined();
  expect(session.eventsOn('PROFILE_RESULT').every(({ error }) => !error)).toBe(true);
  expect([...session.store.refreshTimers.keys()].sort()).toEqual(['behind', 'device']);
});

test('a profile that may not be loaded any more keeps what it has, and says why', async () => {
  session = await startBackendSession({ credentials: keysSection('moved') + keysSection('excluded') });
  await session.load();
  const file = session.home.path('.aws/credentials');
  // One write removes "moved" and marks "excluded" as skipped, so the two refusals can be told
  // apart.
  await writeFile(file, `${keysSection('excluded')}sorvanta_skip = true\n`);
  expect(await reload('moved')).toMatchObject({
    code: 'PROFILE_REMOVED',
    message: 'Profile moved no longer exists in the configured AWS files.',
  });
  expect(await reload('excluded')).toMatchObject({ code: 'PROFILE_EXCLUDED' });
  await writeFile(file, `${keysSection('moved')}ca_bundle = /nowhere.pem\n`);
  expect(await reload('moved')).toMatchObject({ message: expect.stringMatching('^The CA bundle file /nowhere.pem') });
  // The broken section header makes the reading incomplete, so the absence of "moved" must not
  // pass for a removal.
  await writeFile(file, `[moved\n${keysSection('excluded')}`);
  expect(await reload('moved')).toMatchObject({
    code: 'RELOAD_FAILED',
    message: 'Failed to reload profile moved: the AWS files could not be read completely.',
  });
  expect(await reload('unknown')).toMatchObject({ message: 'Profile unknown is not currently loaded.' });
});

test('a database is reached again when its address was corrected, and with the regions that the user wants', async () => {
  const database = await startTableServer();
  const section = (url: string) => `[profile own]\ndynamodb_endpoint_url = ${url}\n`;
  // An address that is not a URL still gives a loaded profile, with an error, and so there is
  // something to reload.
  session = await startBackendSession({ config: section('nonsense') });
  expect((await session.load()).get('own')?.error?.cause.message).toMatch('Invalid endpoint URL.');
  await writeFile(session.home.path('.aws/config'), section(database.url));
  expect(await reload('own')).toMatchObject({ status: 'success', profile: { endpointUrl: database.url } });

  await session.send('PROFILES_REQUEST', { offline: true, offlineConfig: { endpoints: [database.url] } });
  // This is the name made for an endpoint that stands in no file, which sends the reload past the
  // AWS files.
  const name = `Local DynamoDB — ${database.url}`;
  expect(await reload(name, { offlineConfig: { regions: ['local-1', 'local-2'] } })).toMatchObject({
    status: 'success',
    profile: { name, endpointUrl: database.url, regions: [{ name: 'local-1' }, { name: 'local-2' }] },
  });
  // The last reload names no regions, so it falls back to local-1 and local-2. Both fail once the
  // server is closed.
  await database.close();
  expect(await reload(name)).toMatchObject({ code: 'RELOAD_FAILED' });
});

// The limit of 60,000 ms keeps the timeout from ending the first case before the cancellation
// does; 300 ms lets it end the second.
test.each([
  [
    'the user turns to another profile',
    'RELOAD_CANCELLED',
    60_000,
    () => session.send('RELOAD_PROFILE_CANCEL', { profileName: 'slow' }),
  ],
  ['it takes too long', 'RELOAD_TIMED_OUT', 300, () => {}],
])('a reload ends when %s, and changes nothing', async (_case, code, limit, act) => {
  session = await startBackendSession({ credentials: keysSection('slow') }, { reload: limit });
  await session.load();
  const before = session.store.profiles.get('slow');
  // The identity check hangs, which holds the reload until its signal ends it.
  session.aws.script('GetCallerIdentity', { hang: 'before' });
  const first = reload('slow');
  // This request is turned away while the first runs, hence the single start and single result
  // below.
  await reload('slow');
  await act();
  expect(await first).toMatchObject({ code });
  expect(session.eventsOn('RELOAD_PROFILE_STARTED')).toHaveLength(1);
  expect(session.eventsOn('RELOAD_PROFILE_RESULT')).toHaveLength(1);
  expect(session.store.profiles.get('slow')).toBe(before);
  // An aborted reload says nothing about the profile, so it leaves no stale mark.
  expect(before?.stale).toBeUndefined();
});
