import { readFile, writeFile } from 'node:fs/promises';
import { afterEach, describe, expect, test, vi } from 'vitest';
import {
  type BackendSession,
  keysSection,
  startBackendSession,
  tableNameOf,
} from '../../../../../test/support/backendSession';
import { sendAwsRequestsTo } from '../../clients/awsStandIn';
import { runWithCredentialRefresh, withCredentialRefresh } from '../../credentials/refresh/runWithCredentialRefresh';
import { SsoTokenStore } from '../../sso/SsoTokenStore';
import { ssoClients } from '../../sso/ssoClients';
import { refreshPeriod } from './refreshTimers';

const READER = 'arn:aws:iam::111122223333:role/reader';
const ADMIN = 'arn:aws:iam::444455556666:role/admin';
const DEVICE = 'arn:aws:iam::1:mfa/me';
const MINUTE = 60_000;

/**
 * Each test that starts a backend puts it here, where the helpers below and the cleanup find it.
 */
let session: BackendSession;
afterEach(() => session.dispose());

/** The tables of a profile in the last that was heard of it. */
function tablesOf(profileName: string): string[] {
  // The last result counts, because a profile can be reported several times. A result without
  // regions gives an empty list, just like no result.
  const result = session.eventsOn('PROFILE_RESULT').findLast(({ name }) => name === profileName);
  return result && 'regions' in result
    ? result.regions.flatMap(({ tables }) => tables.map(({ tableName }) => tableName))
    : [];
}

/**
 * Gives an empty string for a profile without credentials, so a comparison of keys fails instead
 * of throwing.
 */
function keyOf(profileName: string): string {
  return session.store.profiles.get(profileName)?.credentials?.accessKeyId ?? '';
}

/**
 * Dependent profiles are opened after the request has been answered, so their results are polled
 * for. Under fake timers vi.waitFor also moves these on a little with each check.
 */
const eventually = (check: () => void) => vi.waitFor(check, { timeout: 10_000 });
const hasTables = (profileName: string) => eventually(() => expect(tablesOf(profileName)).toHaveLength(1));

describe('MFA', () => {
  // The names would mean something else in the text of an error.
  const files = {
    credentials: keysSection('sso'),
    config: `[profile sso]\nmfa_serial = ${DEVICE}\n[profile proxy]\nsource_profile = sso\nrole_arn = ${READER}\n`,
  };

  test('a code for a profile that draws on the device opens both, again and again', async () => {
    session = await startBackendSession(files);
    // The proxy section names no device, so this one was taken over from its source while loading.
    expect((await session.load()).get('proxy')?.mfaSerial).toBe(DEVICE);
    // No profile here has SSO settings, so the request goes through authenticateThroughSource,
    // which asks for a code instead of opening a page.
    await session.send('SSO_REQUEST', { profileName: 'proxy' });
    const prompt = { profileName: 'proxy', method: 'mfa', mfaSerial: DEVICE };
    expect(session.eventsOn('SESSION/AUTH_REQUIRED')).toMatchObject([prompt]);

    await session.send('MFA_CODE', { profileName: 'proxy', mfa: '000000' });
    const hint = 'MultiFactorAuthentication failed with invalid MFA one time pass code.';
    const error = { code: 'AWS_MFA_REQUIRED', hint };
    // The code is checked for sso, which has the device, and the same error is then sent for
    // proxy, since that is where the user waits.
    expect(session.eventsOn('PROFILE_RESULT')).toMatchObject([
      { name: 'sso', error },
      { name: 'proxy', error },
    ]);
    // A refused code is not tried a second time.
    expect(session.aws.callsOf('GetSessionToken')).toHaveLength(1);

    await session.send('MFA_CODE', { profileName: 'proxy', mfa: '123456' });
    expect(tablesOf('sso')).toEqual([tableNameOf(session.aws.accountOf('AKIASSO'), 'us-east-1')]);
    await hasTables('proxy');
    expect(tablesOf('proxy')).toEqual([tableNameOf('111122223333', 'us-east-1')]);

    const firstSession = keyOf('sso');
    await session.send('MFA_CODE', { profileName: 'sso', mfa: '123456' });
    const signers = (operation: string) => session.aws.callsOf(operation).map(({ accessKeyId }) => accessKeyId);
    // One call each for the wrong code and the two good ones. All are signed with the long-term
    // keys, although sso already held a session before the last: handleMfaCode takes its source
    // from longTermCredentialsOf, not from the current credentials.
    expect(signers('GetSessionToken')).toEqual(['AKIASSO', 'AKIASSO', 'AKIASSO']);
    // The role is assumed once with each session, so proxy does not stay on the keys of the former
    // one when sso gets a new one.
    await eventually(() => expect(signers('AssumeRole')).toEqual([firstSession, keyOf('sso')]));
  });

  test('a session outlives a reload of all profiles, unless the keys that it was requested with are others', async () => {
    session = await startBackendSession(files);
    await session.load();
    await session.send('MFA_CODE', { profileName: 'sso', mfa: '123456' });
    await hasTables('proxy');
    // Loads all profiles anew and names those that still need the user.
    const waiting = async () =>
      [...(await session.load()).values()].filter(profile => profile.authenticationRequired).map(({ name }) => name);
    expect(await waiting()).toEqual([]);
    // The second reload starts from a session that was itself carried over. It is only kept if the
    // first reload preserved the long-term keys too, because their ID is part of what
    // sessionOrigin compares.
    expect(await waiting()).toEqual([]);
    expect(session.store.refreshTimers.has('sso')).toBe(true);
    // Only the access key ID changes, from AKIASSO to AKIAOTHER. That is enough for the origins to
    // differ, so the session of sso is dropped, and proxy, which draws on it, waits as well.
    await writeFile(session.home.path('.aws/credentials'), files.credentials.replace('AKIASSO', 'AKIAOTHER'));
    expect(await waiting()).toEqual(['sso', 'proxy']);
  });

  test('a code also reaches profiles through others that the user has left out, which stay out of sight', async () => {
    session = await startBackendSession({
      credentials: `${keysSection('base')}mfa_serial = ${DEVICE}\nsorvanta_skip = true\n`,
      config: `
[profile middle]
sorvanta_skip = true
source_profile = base
role_arn = ${ADMIN}
[profile end]
source_profile = middle
role_arn = ${READER}
`,
    });
    await session.load();
    // The device is two steps away: end draws on middle, and middle on base, which has the serial.
    await session.send('MFA_CODE', { profileName: 'end', mfa: '000000' });
    await session.eventOn('PROFILE_RESULT', result => result.error?.code === 'AWS_MFA_REQUIRED');
    await session.send('MFA_CODE', { profileName: 'end', mfa: '123456' });
    await hasTables('end');
    expect(tablesOf('end')).toEqual([tableNameOf('111122223333', 'us-east-1')]);
    // One result for the refused code and one for the accepted one, both under the name end.
    // Neither base nor middle may appear, because the user has left them out.
    expect(session.eventsOn('PROFILE_RESULT').map(({ name }) => name)).toEqual(['end', 'end']);
  });

  test('the user is asked for a new code when the session is over', async () => {
    // Date is not among the faked functions. The spy below moves it separately, and until it is
    // given a value it passes calls on to the real clock.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
    const clock = vi.spyOn(Date, 'now');
    try {
      session = await startBackendSession({
        ...files,
        config: `${files.config}[profile heir]\nsource_profile = sso\n`,
      });
      await session.load();
      await session.send('MFA_CODE', { profileName: 'sso', mfa: '123456' });
      await hasTables('proxy');
      await hasTables('heir');
      // With the session of sso refused as well, the role cannot be assumed anew, so the call
      // below has to end in a request for a code.
      session.aws.expire(keyOf('proxy'));
      session.aws.expire(keyOf('sso'));
      // The path consists of profile, region and table. The list has one entry here, which the
      // template turns into the bare name.
      const table = withCredentialRefresh(session.store.getTableByPath(`proxy#us-east-1#${tablesOf('proxy')}`)!);
      await expect(table.describeTable()).rejects.toMatchObject({
        code: 'AUTH_REQUIRED',
        method: 'mfa',
        mfaSerial: DEVICE,
      });
      const halfADay = 12 * 60 * MINUTE;
      // Clock and timers move by the same twelve hours, 43,200,000 ms, so that code which reads
      // the time agrees with the timers that fire.
      clock.mockReturnValue(Date.now() + halfADay);
      vi.advanceTimersByTime(halfADay);
      await eventually(() => expect(session.store.refreshTimers.size).toBe(0));
      // Since sso has a device of its own, endMfaSession sends the expiry as a refresh error for
      // it. The profiles that draw on it ask through SESSION/AUTH_REQUIRED instead.
      expect(session.eventsOn('SESSION/REFRESH/ERROR')).toMatchObject([
        { profileName: 'sso', error: { code: 'AWS_MFA_REQUIRED' } },
      ]);
      // The first event is skipped, as the refused call above had already asked for a code.
      const asked = session.eventsOn('SESSION/AUTH_REQUIRED').slice(1);
      // Sorted by name, because the order in which the two profiles ask is not fixed.
      expect(asked.toSorted((one, other) => one.profileName.localeCompare(other.profileName))).toMatchObject([
        { profileName: 'heir', method: 'mfa', mfaSerial: DEVICE },
        { profileName: 'proxy', method: 'mfa', mfaSerial: DEVICE },
      ]);
    } finally {
      // Restored even if an expectation fails, or the tests that follow would run on a stopped
      // clock.
      clock.mockRestore();
      vi.useRealTimers();
    }
  });
});

describe('single sign-on', () => {
  // No browser is opened. The sign-in goes on as soon as this promise resolves.
  const openExternal = vi.spyOn(ssoClients, 'openExternal').mockResolvedValue();
  // Forgets the calls but keeps the resolved answer, so each test counts from zero.
  afterEach(() => void openExternal.mockClear());

  const account = '444455556666';
  const settings = { startUrl: 'https://company.test/start', ssoRegion: 'eu-west-1', accountId: account };
  // The incomplete profile lacks region, account and role name, which makes its settings invalid.
  // The role profile has no SSO settings and depends on user.
  const config = `
[profile user]
sso_start_url = ${settings.startUrl}
sso_region = ${settings.ssoRegion}
sso_account_id = ${account}
sso_role_name = admin
[profile role]
source_profile = user
role_arn = ${READER}
[profile incomplete]
sso_start_url = ${settings.startUrl}
`;

  test('serves the profile that was asked for and the one that it draws on, with one sign-in', async () => {
    session = await startBackendSession({ config });
    await session.load();
    // Both requests lead to user and share one sign-in, so a single page is opened.
    await Promise.all([1, 2].map(() => session.send('SSO_REQUEST', { profileName: 'role' })));
    expect(openExternal).toHaveBeenCalledTimes(1);
    expect(tablesOf('user')).toEqual([tableNameOf(account, 'us-east-1')]);
    await hasTables('role');
    expect(tablesOf('role')).toEqual([tableNameOf('111122223333', 'us-east-1')]);
  });

  test('opens every profile that waits for the same session, and asks nothing for the others', async () => {
    const other = '999988887777';
    // Name, start page and account. The first two share a start page and region, and so a session,
    // although their accounts differ. The third has another start page.
    const profiles = [
      ['first', 'start', account],
      ['second', 'start', other],
      ['elsewhere', 'other', other],
    ];
    const section = ([name, page, id]: string[]) => `[profile ${name}]
sso_start_url = https://company.test/${page}
sso_region = eu-west-1
sso_account_id = ${id}
sso_role_name = admin
`;
    session = await startBackendSession({ config: profiles.map(section).join('') });
    await session.load();
    await session.send('SSO_REQUEST', { profileName: 'first' });
    await hasTables('second');
    expect(tablesOf('second')).toEqual([tableNameOf(other, 'us-east-1')]);
    expect(openExternal).toHaveBeenCalledTimes(1);
    // One result for first, which was asked for, and two for second: connecting, then opened.
    // Nothing is sent for elsewhere.
    expect(session.eventsOn('PROFILE_RESULT').map(({ name }) => name)).toEqual(['first', 'second', 'second']);
  });

  test('opens its page again for a user who has closed it', async () => {
    session = await startBackendSession({ config });
    await session.load();
    let endOpener = () => {};
    // Holds the first sign-in at the opening of its page until endOpener is called, so the second
    // request surely arrives while it is under way. Only the first call is held; the next resolves
    // at once.
    openExternal.mockReturnValueOnce(
      new Promise(resolve => {
        endOpener = resolve;
      }),
    );
    const signingIn = session.send('SSO_REQUEST', { profileName: 'role' });
    await eventually(() => expect(openExternal).toHaveBeenCalledTimes(1));
    // Asks for user where the first request asked for role. Both have the same target, so this one
    // reopens the page of the running sign-in.
    const askingAgain = session.send('SSO_REQUEST', { profileName: 'user' });
    await eventually(() => expect(openExternal).toHaveBeenCalledTimes(2));
    endOpener();
    await Promise.all([signingIn, askingAgain]);
    // The page is opened twice for the same device authorization.
    expect(session.aws.callsOf('StartDeviceAuthorization')).toHaveLength(1);
  });

  test('renews the keys of a source that AWS no longer accepts, and else asks for a sign-in', async () => {
    session = await startBackendSession({ config });
    const store = new SsoTokenStore({ ...settings, roleName: 'admin', region: '', profileName: 'user' });
    // With a stored token the profiles open on loading, without a sign-in.
    await store.saveToken({ accessToken: 'stored', expiresAt: Date.now() + 60 * MINUTE });
    const refuseSource = () => {
      // Calls with older keys may come last.
      for (const { accessKeyId = '' } of session.aws.callsOf('AssumeRole')) session.aws.expire(accessKeyId);
    };
    await session.load();
    refuseSource();
    // The token is still accepted, so new keys for user can be had with it and the role opens
    // without the user.
    expect((await session.load()).get('role')).toMatchObject({ error: undefined, authenticationRequired: false });
    refuseSource();
    // Now the token is refused along with the keys, and only a sign-in can help.
    session.aws.expire('stored');
    expect((await session.load()).get('role')).toMatchObject({ error: { code: 'AWS_SSO_LOGIN_REQUIRED' } });
  });

  test('says what is wrong when it fails, and opens nothing for settings that cannot work', async () => {
    session = await startBackendSession({ config });
    await session.load();
    await session.send('SSO_REQUEST', { profileName: 'incomplete' });
    expect(openExternal).not.toHaveBeenCalled();
    session.aws.script('StartDeviceAuthorization', { error: { code: 'AccessDeniedException' } });
    await session.send('SSO_REQUEST', { profileName: 'user' });
    // Invalid settings are reported as a malformed configuration that keeps the original code as
    // its cause, while the refused authorization of user asks for a sign-in.
    expect(session.eventsOn('PROFILE_RESULT')).toMatchObject([
      { name: 'incomplete', error: { code: 'AWS_CONFIG_MALFORMED', cause: { code: 'InvalidSsoConfiguration' } } },
      { name: 'user', error: { code: 'AWS_SSO_LOGIN_REQUIRED' } },
    ]);
    expect(session.eventsOn('PROFILE_DISCOVERY_DIAGNOSTIC').at(-1)?.code).toBe('sso_login_required');
  });

  test('is renewed on time, outlasts an outage and ends with the session', async () => {
    // Only timers are faked. The test moves them on by 100 minutes in four steps, yet the token of
    // 60 minutes stays valid, because Date hardly advances.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] });
    try {
      session = await startBackendSession({ config });
      const store = new SsoTokenStore({ ...settings, roleName: 'admin', region: '', profileName: 'user' });
      await store.saveToken({ accessToken: 'stored', expiresAt: Date.now() + 60 * MINUTE });
      await session.load();

      const firstKey = keyOf('user');
      // 25 minutes is the longest period that refreshPeriod gives, so the interval is due at least
      // once in each step.
      vi.advanceTimersByTime(25 * MINUTE);
      await eventually(() => expect(keyOf('user')).not.toBe(firstKey));

      // Stands for an outage. It leads to an error event but must leave the interval running, or
      // the recovery below would not come.
      sendAwsRequestsTo('http://127.0.0.1:1');
      vi.advanceTimersByTime(25 * MINUTE);
      await session.eventOn('SESSION/REFRESH/ERROR', ({ error }) => error.code === 'AWS_ENDPOINT_UNREACHABLE');
      sendAwsRequestsTo(session.aws.url);
      vi.advanceTimersByTime(25 * MINUTE);
      // After a failed round, the next one that succeeds calls reportRecovery, which is what
      // clears the error on the page.
      await session.eventOn('PROFILE_RESULT', result => 'regions' in result && !result.error);

      session.aws.expire('stored');
      vi.advanceTimersByTime(25 * MINUTE);
      await session.eventOn('SESSION/AUTH_REQUIRED', ({ method }) => method === 'sso');
      // Once a sign-in is needed, further rounds would fail alike, so the timer is cleared.
      expect(session.store.refreshTimers.size).toBe(0);
    } finally {
      vi.useRealTimers();
    }
  });
});

describe('a credential process', () => {
  test('runs when the profile is opened, which takes its regions from another profile', async () => {
    // Each run adds a line to a file in the home directory, which lets the test count the runs.
    const command = `echo run >> ~/runs; echo '{"AccessKeyId":"AKIAPROCESS","SecretAccessKey":"s"}'`;
    session = await startBackendSession({
      config: `[profile tool]\ncredential_process = ${command}\ninclude_profile = base\n[profile base]\nregion = eu-north-1\n`,
    });
    await session.load();
    await Promise.all([1, 2].map(() => session.send('CREDENTIAL_PROCESS_REQUEST', { profileName: 'tool' })));
    expect(tablesOf('tool')).toEqual([tableNameOf(session.aws.accountOf('AKIAPROCESS'), 'eu-north-1')]);
    // One line after a load and two requests: loading does not run the command, and requests at
    // the same time share one run.
    expect(await readFile(session.home.path('runs'), 'utf8')).toBe('run\n');
  });

  test('that fails is named, its output is not', async () => {
    // The output is not the JSON that is expected, so the process counts as failed. Output of such
    // a command may contain secrets, hence the check that it appears in no result.
    session = await startBackendSession({ config: '[profile tool]\ncredential_process = echo HUSH\n' });
    await session.load();
    await session.send('CREDENTIAL_PROCESS_REQUEST', { profileName: 'tool' });
    const error = { code: 'AWS_CREDENTIAL_PROCESS_FAILED' };
    expect(session.eventsOn('PROFILE_RESULT')).toMatchObject([{ name: 'tool', error }]);
    expect(session.eventsOn('PROFILE_DISCOVERY_DIAGNOSTIC').at(-1)?.code).toBe('credential_process_failed');
    expect(JSON.stringify(session.eventsOn('PROFILE_RESULT'))).not.toContain('HUSH');
  });
});

describe('keys that AWS no longer accepts', () => {
  /** Works through a table that the page has already seen. */
  const listTables = async (profileName: string) => {
    // Scripted answers would also be given to keys that ended.
    session.aws.clearScripts();
    // Takes the first region with a table, since the path needs both names.
    const region = session.store.profiles.get(profileName)?.regions.find(({ tables }) => tables.length > 0);
    const table = session.store.getTableByPath(`${profileName}#${region?.name}#${region?.tables[0]}`);
    return runWithCredentialRefresh(profileName, () => table!.sdk.listTables({}));
  };

  test('are renewed without the user noticing, also where another tool put new ones into the AWS files', async () => {
    session = await startBackendSession({
      credentials: keysSection('base'),
      config: `[profile role]\nsource_profile = base\nrole_arn = ${READER}\n`,
    });
    await session.load();
    // Both the keys of the role and those of its source are refused, so renewing the role takes
    // the new keys from the file first.
    session.aws.expire(keyOf('role'));
    session.aws.expire('AKIABASE');
    await writeFile(session.home.path('.aws/credentials'), keysSection('base').replace('AKIABASE', 'AKIANEW'));
    await listTables('role');
    await listTables('base');
    session.aws.expire(keyOf('role'));
    await session.send('REGION_TABLES_REQUEST', { profileName: 'role', region: 'us-east-1', force: true });
    expect(session.eventsOn('REGION_RESULT').at(-1)?.region.error).toBeUndefined();
    // One event for the first listing of role and one for the region request. There is none for
    // base, because its listing found the new keys already in place.
    expect(session.eventsOn('SESSION/REFRESHED').map(({ profileName }) => profileName)).toEqual(['role', 'role']);
    expect(session.eventsOn('PROFILE_RESULT')).toEqual([]);
  });

  test('are renewed later when AWS is out of reach', async () => {
    session = await startBackendSession({
      credentials: `${keysSection('keys')}[outage]\nrole_arn = ${READER}\nsource_profile = keys\n`,
    });
    await session.load();
    sendAwsRequestsTo('http://127.0.0.1:1');
    // The code marks the keys as expired, which sets off a renewal. This fails as AWS cannot be
    // reached, and the caller must get this very error back, not that of the renewal.
    const expired = Object.assign(new Error('expired'), { code: 'ExpiredToken' });
    await expect(runWithCredentialRefresh('outage', () => Promise.reject(expired))).rejects.toBe(expired);
    expect(session.eventsOn('SESSION/REFRESH/ERROR')).toMatchObject([{ error: { code: 'AWS_ENDPOINT_UNREACHABLE' } }]);
    sendAwsRequestsTo(session.aws.url);
    // The failed renewal is not final: this request tries again and gets its tables, and the
    // profile is then reported without its error.
    await session.send('REGION_TABLES_REQUEST', { profileName: 'outage', region: 'eu-west-3' });
    expect(session.eventsOn('REGION_RESULT').at(-1)?.region.tables).toHaveLength(1);
    expect(session.eventsOn('PROFILE_RESULT')).toMatchObject([{ name: 'outage', error: undefined }]);
  });

  test('are not called renewed when there are no others, and the user hears where new ones belong', async () => {
    session = await startBackendSession({ credentials: keysSection('ended') });
    await session.load();
    session.aws.expire('AKIAENDED');
    // Reading the file again gives the same key ID, which refreshProfileCredentials calls not
    // refreshable. The caller therefore sees the refusal of AWS, and no renewal is announced.
    await expect(listTables('ended')).rejects.toMatchObject({ code: 'ExpiredTokenException' });
    expect(session.eventsOn('SESSION/REFRESHED')).toEqual([]);
    const advice = `Put new ones into ${session.home.path('.aws/credentials')}, then retry.`;
    expect((await session.load()).get('ended')?.error?.message).toContain(advice);
    await writeFile(session.home.path('.aws/credentials'), keysSection('ended').replace('AKIAENDED', 'AKIANEW'));
    expect((await session.load()).get('ended')?.error).toBeUndefined();
  });
});

test('credentials are renewed before they expire, at least every 25 minutes and at most every minute', () => {
  const now = Date.now();
  // With 10 seconds left, taking off the margin of 30 gives a negative number, which is raised to
  // one minute. 20 minutes become 19.5, and 40 become 39.5, which is cut to 25. An invalid or
  // absent expiry also gives 25.
  const periods = [10_000, 20 * MINUTE, 40 * MINUTE, Number.NaN].map(left => refreshPeriod(new Date(now + left), now));
  expect([...periods, refreshPeriod(undefined, now)]).toEqual([
    MINUTE,
    19.5 * MINUTE,
    25 * MINUTE,
    25 * MINUTE,
    25 * MINUTE,
  ]);
});
