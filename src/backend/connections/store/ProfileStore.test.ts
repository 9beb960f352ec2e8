/*
 * Drives the store from outside, through the messages that a page would send and the events that
 * it gets back, with a fake AWS and a home directory behind each session. A test writes the AWS
 * files, loads all profiles and boils each summary down to one word for its state. Slow, hanging
 * or failing replies are scripted to show that one profile does not hold up or take away another.
 * Several tests also look into the store itself, because what the page shows and what the backend
 * can find by path have to agree.
 */
import { chmod, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { afterEach, describe, expect, test } from 'vitest';
import {
  type BackendSession,
  keysSection,
  startBackendSession,
  tableNameOf,
} from '../../../../test/support/backendSession';
import { startFakeAws } from '../../../../test/support/fakeAws';
import { startTableServer } from '../../../../test/support/tableServer';
import type { ProfileSummary } from '../../../shared/protocol/connections';
import { parseTablePath } from '../../../shared/text/tablePath';
import { getCredentialHost } from '../credentials/refresh/CredentialHost';
import { notifyTableMissing } from '../credentials/refresh/notifyTableMissing';
import { settingsStore } from '../settings/settingsStore';
import { SsoTokenStore } from '../sso/SsoTokenStore';

/**
 * The account in this ARN returns in the expected table names, which proves that the role's keys
 * were used and not those of its source.
 */
const READER = 'arn:aws:iam::111122223333:role/reader';

/**
 * Each test assigns its own session, and the hook disposes of the latest one.
 */
let session: BackendSession;
afterEach(() => session.dispose());

/**
 * The order counts: an error hides the other states, and tables are looked at only when nothing is
 * pending. A profile without tables gives an empty string, as "database" does below.
 */
function stateOf({ error, connecting, authenticationRequired, regions }: ProfileSummary): string {
  if (error) return error.code;
  if (connecting) return 'connecting';
  if (authenticationRequired) return 'waits for the user';
  return regions.flatMap(({ tables }) => tables.map(({ tableName }) => tableName)).join();
}

async function loadStates(): Promise<Record<string, string>> {
  const profiles = [...(await session.load()).values()];
  return Object.fromEntries(profiles.map(profile => [profile.name, stateOf(profile)]));
}

test('every kind of profile is shown in its state', async () => {
  const database = await startTableServer();
  const sso = { startUrl: 'https://company.test/start', ssoRegion: 'eu-west-1', accountId: '444455556666' };
  // "hidden" has keys but is left out by its own setting, while "role" draws on it. The two
  // database profiles differ only by a slash at the end, and two profiles name the same missing
  // certificate file.
  session = await startBackendSession({
    credentials: ['default', 'static', 'mfa', 'hidden'].map(keysSection).join(''),
    config: `
[profile static]
region = eu-west-1
[profile role]
source_profile = hidden
role_arn = ${READER}
region = eu-central-1
[profile mfa]
mfa_serial = arn:aws:iam::1:mfa/me
[profile behind-mfa]
source_profile = mfa
role_arn = ${READER}
[profile signed-in]
sso_start_url = ${sso.startUrl}
sso_region = ${sso.ssoRegion}
sso_account_id = ${sso.accountId}
sso_role_name = admin
region = eu-west-1
[profile signed-out]
sso_start_url = https://other.test/start
sso_region = eu-west-1
sso_account_id = 1
sso_role_name = admin
[profile process]
credential_process = exit 1
[profile database]
dynamodb_endpoint_url = ${database.url}/
[profile same-database]
dynamodb_endpoint_url = ${database.url}
[profile no-database]
dynamodb_endpoint_url = http://127.0.0.1:1
[profile without-source]
source_profile = missing
[profile without-keys]
region = eu-west-1
[profile without-certificates]
ca_bundle = /nowhere.pem
[profile without-certificates-too]
ca_bundle = /nowhere.pem
[profile hidden]
sorvanta_skip = true
`,
  });
  const options = { ...sso, roleName: 'admin', region: 'eu-west-1', profileName: 'signed-in' };
  // The token is stored before the load and lasts an hour, so "signed-in" needs nothing from the
  // user, unlike "signed-out".
  await new SsoTokenStore(options).saveToken({ accessToken: 'stored', expiresAt: Date.now() + 3_600_000 });

  const states = await loadStates();
  // Only the listed profiles are compared; "default" is loaded as well and not mentioned.
  expect(states).toMatchObject({
    static: tableNameOf(session.aws.accountOf('AKIASTATIC'), 'eu-west-1'),
    role: tableNameOf('111122223333', 'eu-central-1'),
    mfa: 'waits for the user',
    'behind-mfa': 'waits for the user',
    'signed-in': tableNameOf('444455556666', 'eu-west-1'),
    'signed-out': 'waits for the user',
    process: 'waits for the user',
    database: '',
    'no-database': 'AWS_ENDPOINT_UNREACHABLE',
    'without-source': 'AWS_CONFIG_MALFORMED',
    'without-keys': 'AWS_CREDENTIALS_INVALID',
    'without-certificates': 'AWS_TLS_ERROR',
    'without-certificates-too': 'AWS_TLS_ERROR',
  });
  // Both addresses lead to one database, which is shown once, under the first name.
  expect(Object.keys(states)).not.toContain('same-database');
  // Leaving a profile out removes it from the page, not from the profiles that need its keys.
  expect(Object.keys(states)).not.toContain('hidden');
  await database.close();
});

test('a slow credential process runs once for all that draw on it, and holds up nobody else', async () => {
  // The process notes each run in one file and then blocks until another file appears, so the test
  // decides when it ends.
  const files = {
    credentials: keysSection('quick'),
    config: `
[profile slow]
sorvanta_skip = true
credential_process = echo run >> ~/runs; until [ -e ~/go ]; do sleep 0.05; done; echo '{"AccessKeyId":"AKIASLOW","SecretAccessKey":"s"}'
[profile first-role]
source_profile = slow
role_arn = ${READER}
[profile second-role]
source_profile = slow
role_arn = ${READER}
`,
  };
  // The short grace lets the load answer soon with the two roles still connecting.
  session = await startBackendSession(files, { grace: 200 });
  const start = performance.now();
  const states = await loadStates();
  // The process cannot end before the file "go" is written below, so a load that returns at all
  // has not waited for it.
  expect(performance.now() - start).toBeLessThan(2_500);
  expect(states).toMatchObject({
    quick: expect.stringContaining('us-east-1'),
    'first-role': 'connecting',
    'second-role': 'connecting',
  });
  await writeFile(session.home.path('go'), '');
  for (const name of ['first-role', 'second-role']) {
    // Profiles that were still connecting are reported one by one, after the load itself has
    // answered.
    const result = await session.eventOn('PROFILE_RESULT', profile => profile.name === name);
    // The event may carry a failure without regions; the expression is then false and the
    // comparison fails.
    expect('regions' in result && stateOf(result)).toBe(tableNameOf('111122223333', 'us-east-1'));
  }
  // A single line means that both roles shared one run.
  expect(await readFile(session.home.path('runs'), 'utf8')).toBe('run\n');
});

test('a database that is found by chance comes when it comes, and holds up nobody', async () => {
  // Every reply is held back, so the database cannot be ready when the other profile is.
  const database = await startFakeAws({ delayMs: 300, tables: 'shared' });
  session = await startBackendSession({ credentials: keysSection('quick') });
  await session.send('PROFILES_REQUEST', { offlineConfig: { port: database.port } });
  // The first answer comes without the database, which follows in an event of its own.
  expect(session.eventsOn('PROFILES_RESULT')[0]?.map(({ name }) => name)).toEqual(['quick']);
  const { name } = await session.eventOn('PROFILE_RESULT', result => 'regions' in result && result.localEndpoint);
  expect(name).toContain(`:${database.port}`);
  // The late profile must also be in the store, or its tables could not be found by path.
  expect(session.store.profiles.has(name)).toBe(true);
  await database.close();
});

// The test waits for real time limits to run out and needs more than the usual time.
test('profiles behind a dead line are shown as failed, not as loaded', { timeout: 15_000 }, async () => {
  session = await startBackendSession({ credentials: keysSection('dead') });
  session.aws.script('GetCallerIdentity', { hang: 'before' });
  expect(await loadStates()).toMatchObject({ dead: 'AWS_CONNECT_TIMEOUT' });
});

test('an AWS file that is missing or cannot be read takes no profile of the other one away', async () => {
  // There is no AWS directory yet; the files are added step by step below.
  session = await startBackendSession({});
  await session.load();
  expect(session.eventsOn('POTENTIAL_PROFILES')).toMatchObject([{ profiles: [], includedProfiles: [], revision: 0 }]);
  expect(session.eventsOn('PROFILE_DISCOVERY_DIAGNOSTIC').at(-1)?.code).toBe('aws_directory_missing');

  await mkdir(session.home.path('.aws'));
  const credentials = session.home.path('.aws/credentials');
  // In the config file a section is headed "[profile kept]", in the credentials file just
  // "[kept]". Replacing a string changes only its first occurrence, so the rest of the section
  // stays as it is.
  await writeFile(session.home.path('.aws/config'), keysSection('kept').replace('[', '[profile '));
  await writeFile(credentials, keysSection('lost'));
  expect(Object.keys(await loadStates())).toEqual(expect.arrayContaining(['kept', 'lost']));
  // First the file may not be read, then it can be read but breaks off within a section header.
  for (const damage of [() => chmod(credentials, 0), () => writeFile(credentials, '[lost\naws_access')]) {
    await damage();
    expect(Object.keys(await loadStates())).toContain('kept');
    // The second round has to write to the file, so the right to do so is given back.
    await chmod(credentials, 0o600);
  }
  // The lost profile is no longer among those found but stays among the included ones.
  expect(session.eventsOn('POTENTIAL_PROFILES').at(-1)).toMatchObject({
    profiles: ['kept'],
    includedProfiles: ['kept', 'lost'],
  });
});

test('a load that fails as a whole says so and leaves the profiles as they were', async () => {
  session = await startBackendSession({ credentials: keysSection('survivor') });
  await session.load();
  const settings = session.home.path('.sorvanta/settings');
  await rm(settings, { recursive: true });
  // An ordinary file now stands where the settings directory was, so nothing can be read beneath
  // it.
  await writeFile(settings, '');
  expect(await loadStates()).toEqual({});
  expect(session.eventsOn('PROFILE_DISCOVERY_DIAGNOSTIC').at(-1)?.code).toBe('unexpected_error');
  // The store replaces its profiles only after a load has succeeded.
  expect(session.store.profiles.has('survivor')).toBe(true);
});

test('a store that is disposed leaves nothing behind', async () => {
  session = await startBackendSession({ credentials: `${keysSection('gone')}mfa_serial = arn:me\n` });
  await session.load();
  const code = { profileName: 'gone', mfa: '123456' };
  // The code signs the profile in, which starts the timer counted in the next line.
  await session.send('MFA_CODE', code);
  expect(session.store.refreshTimers.size).toBe(1);
  session.store.dispose();
  expect(session.store.refreshTimers.size).toBe(0);
  expect(getCredentialHost()).toBeUndefined();
  // The listeners are gone as well, so the same message that worked before finds nobody.
  await expect(session.send('MFA_CODE', code)).rejects.toThrow('Unsupported');
});

describe('the tables of a region', () => {
  // Gives the region from the latest result event, which is the answer to this request as long as
  // no other one is running.
  const askFor = async (profileName: string, region: string, force = false) => {
    await session.send('REGION_TABLES_REQUEST', { profileName, region, force });
    return session.eventsOn('REGION_RESULT').at(-1)?.region;
  };

  test('are listed when somebody asks for them, once', async () => {
    session = await startBackendSession({ credentials: keysSection('ondemand') });
    await session.load();
    const path = `ondemand#eu-west-3#${tableNameOf(session.aws.accountOf('AKIAONDEMAND'), 'eu-west-3')}`;
    expect(session.store.getTableByPath(path)).toBeUndefined();
    // The forced request joins the listing that is already under way and does not start another.
    await Promise.all([askFor('ondemand', 'eu-west-3'), askFor('ondemand', 'eu-west-3', true)]);
    expect(session.store.getTableByPath(path)).toBeDefined();
    expect(await askFor('ondemand', 'eu-west-3')).toMatchObject({
      tables: [{ tableName: parseTablePath(path).tableName }],
    });
    // The calls are filtered by region because loading the profile lists tables elsewhere too.
    expect(session.aws.callsOf('ListTables').filter(({ region }) => region === 'eu-west-3')).toHaveLength(1);

    await settingsStore.setItem('excludedRegions', ['eu-west-2']);
    expect((await askFor('ondemand', 'eu-west-2'))?.error?.cause.message).toBe(
      'Region eu-west-2 is excluded in Settings.',
    );
  });

  test('stay when they cannot be listed again', async () => {
    // The limit of 300 milliseconds ends the hanging listing quickly.
    session = await startBackendSession({ credentials: keysSection('stale') }, { region: 300 });
    await session.load();
    session.aws.clearScripts();
    session.aws.script('ListTables', { hang: 'before' });
    // The region was listed during the load, so without force the known tables would do and
    // nothing would be asked.
    const region = await askFor('stale', 'us-east-1', true);
    expect(region).toMatchObject({
      error: { code: 'AWS_CONNECT_TIMEOUT' },
      stale: true,
      staleReason: 'Could not refresh region us-east-1; showing last known tables.',
    });
    const path = `stale#us-east-1#${region?.tables[0]?.tableName}`;
    // A region with an error still gives out its tables as long as they are merely stale.
    expect(session.store.getTableByPath(path)).toBeDefined();
  });

  test('can be used also when all profiles were loaded again in the meantime', async () => {
    session = await startBackendSession({ credentials: keysSection('replaced') });
    await session.load();
    session.aws.clearScripts();
    const TableNames = ['orders'];
    // The first listing of this region is held back for half a second, so that the full load below
    // overtakes it.
    session.aws.script('ListTables', { when: ({ region }) => region === 'eu-west-3', times: 1, delayMs: 500 });
    session.aws.script('ListTables', { reply: { TableNames } });
    const asking = askFor('replaced', 'eu-west-3');
    await session.load();
    expect((await asking)?.tables).toEqual([{ tableName: 'orders' }]);
    // The answer has to reach the profile that is in the store now, not the replaced one for which
    // it was asked.
    expect(session.store.getTableByPath('replaced#eu-west-3#orders')).toBeDefined();
  });

  test('are listed again without one that AWS no longer knows', async () => {
    session = await startBackendSession({ credentials: keysSection('repaired') });
    await session.load();
    session.aws.clearScripts();
    const path = `repaired#us-east-1#${tableNameOf(session.aws.accountOf('AKIAREPAIRED'), 'us-east-1')}`;
    // The notice carries only a path; it finds the store through the credential host that the
    // store has set.
    notifyTableMissing({ code: 'ResourceNotFoundException' }, path);
    // The table is gone at once, before the new listing has arrived.
    expect(session.store.getTableByPath(path)).toBeUndefined();
    const { region } = await session.eventOn('REGION_RESULT', result => result.region.name === 'us-east-1');
    expect(region).toEqual({ name: 'us-east-1', empty: true, tables: [] });
  });
});
