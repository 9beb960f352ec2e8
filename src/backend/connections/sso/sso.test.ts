/*
 * Runs the single sign-on code against a fake AWS and a home directory made anew for each test, so
 * that nothing remembered on disk passes from one test to the next. State is prepared in one of
 * three ways: by a full interactive sign-in, by saving a token as the app's own store does, or by
 * writing the cache files of the AWS command-line tools. The tests then compare the keys or errors
 * that come back with the calls that the fake has recorded. The number of calls matters as much as
 * the result, since it shows what was shared, remembered or never tried.
 */
import { createHash } from 'node:crypto';
import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type FakeAws, startFakeAws } from '../../../../test/support/fakeAws';
import { createHome, type Home } from '../../../../test/support/home';
import { sendAwsRequestsTo } from '../clients/awsStandIn';
import { toProfileLoadError } from '../errors/toProfileLoadError';
import type { AwsProfile } from '../types';
import { hasUsableCachedSsoSession, resumeCachedSsoSession } from './cachedSsoSession';
import { SsoCredentials } from './SsoCredentials';
import type { SsoOptions } from './SsoOptions';
import { SsoTokenStore } from './SsoTokenStore';
import { ssoClients } from './ssoClients';

const MINUTE = 60_000;
/**
 * Tests spread this and change one field. Options that keep the session name and start URL share
 * one sign-in, even when account or role differ.
 */
const dev: SsoOptions = {
  profileName: 'dev',
  sessionName: 'company',
  startUrl: 'https://company.awsapps.com/start',
  ssoRegion: 'eu-west-1',
  accountId: '111122223333',
  roleName: 'reader',
  region: 'eu-west-1',
};

let aws: FakeAws;
let home: Home;
/**
 * The spy replaces a property of the shared object and stays for the whole file, so its recorded
 * calls have to be cleared before each test.
 */
const openExternal = vi.spyOn(ssoClients, 'openExternal');

beforeEach(async () => {
  [aws, home] = await Promise.all([startFakeAws(), createHome()]);
  vi.stubEnv('HOME', home.directory);
  sendAwsRequestsTo(aws.url);
  // Opening a page succeeds unless a test says otherwise; the function that stands there by
  // default throws.
  openExternal.mockReset().mockResolvedValue();
});

afterEach(async () => {
  sendAwsRequestsTo();
  vi.unstubAllEnvs();
  await Promise.all([aws.close(), home.dispose()]);
});

async function signIn(options = dev): Promise<SsoCredentials> {
  const credentials = new SsoCredentials(options);
  await credentials.authenticateInteractively();
  return credentials;
}

/** Stores a token as an earlier sign-in would have. */
function storeToken(token: { accessToken?: string; expiresIn: number; refreshToken?: string }) {
  // The lifetime is in milliseconds from now, so 0 stores a token that has already ended. The
  // refresh token stays in the rest and is left out of the record when a test gives none.
  const { accessToken = 'stored', expiresIn, ...rest } = token;
  const client = { clientId: 'client', clientSecret: 'secret' };
  return new SsoTokenStore(dev).saveToken({ accessToken, expiresAt: Date.now() + expiresIn, ...client, ...rest });
}

describe('the interactive sign-in', () => {
  test('opens the page of AWS once for all profiles of a session, and is remembered', async () => {
    // Both sign-ins start before either has finished. They differ in profile and account but
    // belong to one session, so the user may see only one page.
    const [first, other] = await Promise.all([
      signIn(),
      signIn({ ...dev, profileName: 'prod', accountId: '444455556666' }),
    ]);
    expect(openExternal.mock.calls).toEqual([['https://device.sso.test/?user_code=ABCD-EFGH']]);
    expect([first, other].map(({ accessKeyId = '' }) => aws.accountOf(accessKeyId))).toEqual([
      '111122223333',
      '444455556666',
    ]);
    expect(aws.callsOf('RegisterClient')[0]?.input).toMatchObject({ scopes: ['sso:account:access'] });

    const calls = aws.calls.length;
    // A new object with the same options shares no fields with the first one. The same key without
    // a further call shows that the keys were kept outside the object.
    const later = new SsoCredentials(dev);
    expect((await later.get()).accessKeyId).toBe(first.accessKeyId);
    expect(aws.calls.length).toBe(calls);

    const directory = home.path('.sorvanta-aws-sso-client-credentials');
    const files = (await readdir(directory)).map(name => `${directory}/${name}`);
    // The mask cuts off the bits for the file type: 0o100600 becomes 0o600. The set must hold
    // exactly the two modes, so a file with 0o640 would fail the test.
    const modes = await Promise.all([directory, ...files].map(async path => (await stat(path)).mode & 0o777));
    expect(new Set(modes)).toEqual(new Set([0o700, 0o600]));
  });

  test('does not settle for keys or a registration that AWS refuses', async () => {
    const first = await signIn();
    // Keys from the first sign-in are still valid here, yet signing in again must fetch new ones.
    const again = await signIn();
    expect(again.accessKeyId).not.toBe(first.accessKeyId);

    const token = await new SsoTokenStore(dev).readToken();
    // Once the access token, the refresh token and the client are all refused, only a new
    // registration helps. The second sign-in reused the first one, which makes two in all.
    for (const refused of [token?.accessToken, token?.refreshToken, token?.clientId]) aws.expire(refused ?? '');
    expect(await (await signIn()).get()).toBeDefined();
    expect(aws.callsOf('RegisterClient')).toHaveLength(2);
  });

  test('opens nothing but a web page', async () => {
    // The address comes from the reply and would be handed to the operating system, so anything
    // but a web address has to fail before the opener is called.
    aws.script('StartDeviceAuthorization', { reply: { deviceCode: 'x', verificationUri: 'file:///bin/sh' } });
    await expect(signIn()).rejects.toMatchObject({ code: 'SsoAuthenticationFailed' });
    expect(openExternal).not.toHaveBeenCalled();
  });

  test('asks for no scopes when the profile has no named session, and explains a refusal', async () => {
    aws.script('StartDeviceAuthorization', { error: { code: 'AccessDeniedException' } });
    await expect(signIn({ ...dev, sessionName: undefined })).rejects.toMatchObject({
      code: 'AccessDeniedException',
      message:
        'AWS SSO sign-in for profile "dev" was cancelled or access was denied. Try Authenticate again for profile "dev"; if the problem persists, run "aws sso login --profile dev".',
    });
    // Unlike toMatchObject above, toEqual fails on an additional field, so this proves that no
    // scopes were sent.
    expect(aws.callsOf('RegisterClient')[0]?.input).toEqual({ clientName: 'sorvanta', clientType: 'public' });
  });

  test('names the way on when there is no browser to open', async () => {
    openExternal.mockRejectedValue(new Error('spawn xdg-open ENOENT'));
    const failure = await signIn().catch((error: unknown) => error);
    const { code, message, hint } = toProfileLoadError(failure, { profile: 'dev', operation: 'authenticate-sso' });
    expect(code).toBe('AWS_SSO_LOGIN_REQUIRED');
    // Message and hint are joined because the test does not care which of the two carries the
    // advice.
    expect(`${message} ${hint}`).toContain('could not open a browser');
    expect(`${message} ${hint}`).toContain('aws sso login --profile dev');
    // Without a page the user cannot approve anything, so asking for the token must not even
    // begin.
    expect(aws.callsOf('CreateToken')).toEqual([]);
  });

  test('keeps nobody waiting who must not ask the user', async () => {
    // One pending answer keeps the sign-in open long enough for the second caller to arrive in the
    // middle of it.
    aws.script('CreateToken', { error: { code: 'AuthorizationPendingException' }, times: 1 });
    const signingIn = signIn();
    // Once the page is opened, the sign-in is surely waiting for the user. Asking earlier could
    // miss that state.
    await expect.poll(() => openExternal.mock.calls.length).toBe(1);
    await expect(new SsoCredentials(dev).get()).rejects.toMatchObject({ code: 'AWS_SSO_LOGIN_REQUIRED' });
    // The sign-in has to end before the teardown closes the fake that it still talks to.
    await signingIn;
  });

  test('names the settings that are missing', async () => {
    // A value of nothing but spaces counts as missing.
    await expect(signIn({ ...dev, accountId: ' ' })).rejects.toMatchObject({
      code: 'InvalidSsoConfiguration',
      message:
        'AWS SSO profile "dev" is missing required configuration: accountId. Update the AWS config or rerun "aws configure sso --profile dev".',
    });
  });
});

describe('without the user', () => {
  test('a session is renewed once for all its profiles', async () => {
    await storeToken({ expiresIn: 0, refreshToken: 'refresh' });
    // Three roles of one session need three sets of keys but only one renewed token.
    const profiles = ['dev', 'test', 'prod'].map(roleName => new SsoCredentials({ ...dev, roleName }));
    await Promise.all(profiles.map(credentials => credentials.get()));
    expect(aws.callsOf('CreateToken')).toHaveLength(1);
    expect(aws.callsOf('GetRoleCredentials')).toHaveLength(3);
  });

  test('a token that AWS refuses is replaced', async () => {
    // By its own date the token is good for another hour, so only the refusal by AWS can reveal
    // that it is dead.
    await storeToken({ accessToken: 'revoked', expiresIn: 60 * MINUTE, refreshToken: 'refresh' });
    aws.expire('revoked');
    const credentials = new SsoCredentials(dev);
    const { accessKeyId } = await credentials.get();
    await credentials.refresh();
    expect((await credentials.get()).accessKeyId).not.toBe(accessKeyId);
    // The later refresh fetches new keys with the token that was already renewed, so no second
    // renewal takes place.
    expect(aws.callsOf('CreateToken')).toHaveLength(1);
  });

  test('a session asks for a sign-in when it has ended, not when AWS is out of reach', async () => {
    await storeToken({ expiresIn: 0, refreshToken: 'refresh' });
    const codeOf = (error: unknown) =>
      toProfileLoadError(error, { profile: 'dev', operation: 'refresh-credentials' }).code;
    sendAwsRequestsTo('http://127.0.0.1:1');
    // If the keys came after all, they would stand here in place of a code and fail the comparison
    // below.
    const offline = await new SsoCredentials(dev).get().catch(codeOf);
    sendAwsRequestsTo(aws.url);
    aws.expire('refresh');
    const ended = await new SsoCredentials(dev).get().catch(codeOf);
    expect([offline, ended]).toEqual(['AWS_ENDPOINT_UNREACHABLE', 'AWS_SSO_LOGIN_REQUIRED']);
    expect(openExternal).not.toHaveBeenCalled();
  });
});

describe('the sign-ins of the AWS command-line tools', () => {
  // The AWS tools name a cache file by the SHA-1 of the session name, or of the start URL when
  // there is no named session.
  const fileOf = (name: string) => home.path('.aws/sso/cache', `${createHash('sha1').update(name).digest('hex')}.json`);

  async function storeForCli(name: string, content: object | string): Promise<void> {
    await mkdir(dirname(fileOf(name)), { recursive: true });
    // A string is written as it is, which lets a test store broken JSON.
    await writeFile(fileOf(name), typeof content === 'string' ? content : JSON.stringify(content));
  }

  const inMinutes = (minutes: number) => new Date(Date.now() + minutes * MINUTE).toISOString();
  const renewable = { refreshToken: 'refresh', clientId: 'client', clientSecret: 'secret' };

  // The contents are functions, so that the times count from the run of the test and not from the
  // loading of the file. The second case turns an ending such as "10:00:00.000Z" into
  // "10:00:00UTC".
  test.each([
    ['that last', () => ({ accessToken: 'cli', expiresAt: inMinutes(4) })],
    ['of older versions', () => ({ accessToken: 'cli', expiresAt: inMinutes(60).replace(/\.\d+Z/, 'UTC') })],
  ])('%s are used', async (_case, content) => {
    await storeForCli(dev.startUrl, content());
    // A damaged file under the session name must not hide the good one under the start URL.
    await storeForCli('company', '{ damaged');
    expect(await hasUsableCachedSsoSession(dev)).toBe(true);
    await new SsoCredentials(dev).get();
    expect(aws.callsOf('GetRoleCredentials')[0]?.headers['x-amz-sso_bearer_token']).toBe('cli');
  });

  test('are renewed for the tools as well', async () => {
    // The region differs from the one in the options, which shows that a renewal goes to the
    // region in the file. The field "other" stands for whatever the tools may add and must survive
    // the rewrite.
    const kept = { region: 'us-east-2', registrationExpiresAt: inMinutes(60), other: 'kept' };
    // Four minutes are left, as in the test above, but this token can be renewed and therefore is.
    await storeForCli('company', { accessToken: 'cli', expiresAt: inMinutes(4), ...renewable, ...kept });
    await new SsoCredentials(dev).get();
    const stored = JSON.parse(await readFile(fileOf('company'), 'utf8'));
    expect(aws.callsOf('CreateToken')).toMatchObject([{ region: 'us-east-2', input: { refreshToken: 'refresh' } }]);
    expect(aws.callsOf('GetRoleCredentials')[0]?.headers['x-amz-sso_bearer_token']).toBe(stored.accessToken);
    expect(stored).toMatchObject({ ...kept, startUrl: dev.startUrl, clientId: 'client' });
    // The time is written back without fractions of a second.
    expect(stored.expiresAt).toMatch(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\dZ$/);
    expect(Date.parse(stored.expiresAt)).toBeGreaterThan(Date.now() + 60 * MINUTE);
    expect((await stat(fileOf('company'))).mode & 0o777).toBe(0o600);
  });

  // The first has no refresh token. The second has one, but its client registration ended a minute
  // ago, so it cannot be renewed either.
  test.each([
    ['ended', () => ({ accessToken: 'cli', expiresAt: inMinutes(-1) })],
    [
      'lost their client',
      () => ({ accessToken: 'cli', expiresAt: inMinutes(-1), ...renewable, registrationExpiresAt: inMinutes(-1) }),
    ],
  ])('that %s are left alone', async (_case, content) => {
    await storeForCli('company', content());
    expect(await hasUsableCachedSsoSession(dev)).toBe(false);
    await expect(new SsoCredentials(dev).get()).rejects.toMatchObject({ code: 'AWS_SSO_LOGIN_REQUIRED' });
    // Both cases can be judged from the file alone, so AWS is not asked at all.
    expect(aws.calls).toEqual([]);
  });
});

test('a profile goes on with keys that last another minute, else it waits for a sign-in', async () => {
  const profile: AwsProfile = { name: 'dev', regions: [], sso: dev };
  const keys = { accessKeyId: 'AKIA', secretAccessKey: 's', sessionToken: 't' };
  const store = new SsoTokenStore(dev);
  await store.saveRoleCredentials({ ...keys, expiration: Date.now() + 59_000 });
  expect(await resumeCachedSsoSession(profile)).toBe(false);
  // The limit lies between the two values; the five seconds above a minute give the test time to
  // run.
  await store.saveRoleCredentials({ ...keys, expiration: Date.now() + 65_000 });
  expect(await resumeCachedSsoSession(profile)).toBe(true);
  // The keys are put on the profile object that was passed in.
  expect(profile).toMatchObject({ credentials: { accessKeyId: 'AKIA' } });
});
