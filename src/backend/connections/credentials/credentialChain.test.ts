import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type FakeAws, startFakeAws } from '../../../../test/support/fakeAws';
import { createHome, type Home } from '../../../../test/support/home';
import { sendAwsRequestsTo } from '../clients/awsStandIn';
import { StaticCredentials } from '../ManagedCredentials';
import { SsoTokenStore } from '../sso/SsoTokenStore';
import type { AwsProfile } from '../types';
import { isMfaSessionCredentials } from './createTemporaryCredentials';
import { type CredentialChainOptions, resolveReloadCredentials } from './resolveReloadCredentials';
import { validateReloadCredentials } from './validateReloadCredentials';

const READER = 'arn:aws:iam::111122223333:role/reader';
const ADMIN = 'arn:aws:iam::444455556666:role/admin';
const DEVICE = 'arn:aws:iam::999988887777:mfa/me';
const AUTHENTICATION_FAILED = 'AUTHENTICATION_FAILED';

let aws: FakeAws;
let home: Home;

beforeEach(async () => {
  // These keys belong to the default profile alone. They are there so that a profile without its
  // own keys has something it could wrongly pick up.
  [aws, home] = await Promise.all([
    startFakeAws(),
    createHome({ credentials: '[default]\naws_access_key_id = AKIADEFAULT\naws_secret_access_key = s\n' }),
  ]);
  vi.stubEnv('HOME', home.directory);
  // The address is read for each request, so it also applies to AWS clients that already exist.
  sendAwsRequestsTo(aws.url);
});

afterEach(async () => {
  sendAwsRequestsTo();
  vi.unstubAllEnvs();
  await Promise.all([aws.close(), home.dispose()]);
});

function profile(name: string, settings: Partial<AwsProfile> = {}): AwsProfile {
  return { name, regions: [], ...settings };
}

function withKeys(name: string, settings: Partial<AwsProfile> = {}): AwsProfile {
  // The key id follows from the name, so "base" signs as AKIABASE and a recorded call shows whose
  // keys were used.
  const keys = { accessKeyId: `AKIA${name.toUpperCase()}`, secretAccessKey: 's' };
  return profile(name, { credentials: new StaticCredentials(keys), ...settings });
}

/** Resolves the first profile and gives the account that it then works on. */
async function accountAfter(
  profiles: [AwsProfile, ...AwsProfile[]],
  options: Partial<CredentialChainOptions> = {},
): Promise<string> {
  const [first] = profiles;
  // The result is read from the profile itself: resolving puts the credentials on the object that
  // was passed in, and validation then uses them. A test can therefore inspect its profiles
  // afterwards.
  await resolveReloadCredentials(first, { profiles, ...options });
  await validateReloadCredentials(first);
  return aws.accountOf(first.credentials?.accessKeyId ?? '');
}

test('a chain leads through every link to the role', async () => {
  const account = await accountAfter([
    profile('end', { sourceProfile: 'middle', roleArn: ADMIN, defaultRegion: 'eu-west-1' }),
    profile('middle', { sourceProfile: 'alias', roleArn: READER, roleSessionName: 'me' }),
    profile('alias', { sourceProfile: 'base' }),
    withKeys('base'),
  ]);
  expect(account).toBe('444455556666');
  // The array must match in length too, so there are exactly two calls. The first is signed by
  // "base", since "alias" has no role and only passes its source on. "middle" has no region and
  // gets the default one; "end" has no session name and gets the fallback.
  expect(aws.callsOf('AssumeRole')).toMatchObject([
    { accessKeyId: 'AKIABASE', region: 'us-east-1', input: { RoleArn: READER, RoleSessionName: 'me' } },
    { region: 'eu-west-1', input: { RoleArn: ADMIN, RoleSessionName: 'sorvanta_session' } },
  ]);
});

test('a profile that inherits shares the credentials of its source, also when they come from a process', async () => {
  const credentialProcess = `echo '{"AccessKeyId":"AKIAPROCESS","SecretAccessKey":"s"}'`;
  const source = profile('source', { credentialProcess });
  const heir = profile('heir', { sourceProfile: 'source' });
  expect(await accountAfter([heir, source])).toBe(aws.accountOf('AKIAPROCESS'));
  // The very same object, not an equal copy, so a renewal through either profile serves both.
  expect(heir.credentials).toBe(source.credentials);
});

test('single sign-on is resumed without the user', async () => {
  const sso = {
    startUrl: 'https://company.awsapps.com/start',
    ssoRegion: 'eu-west-1',
    accountId: '111122223333',
    roleName: 'reader',
    region: 'eu-west-1',
  };
  const user = profile('user', { sso });
  // No token is stored yet, so there is no session to resume. The same profile works below once
  // the store holds a token that is valid for an hour.
  await expect(accountAfter([user])).rejects.toMatchObject({
    code: AUTHENTICATION_FAILED,
    message:
      'The cached AWS SSO session for profile "user" is no longer usable. Authenticate to start a new SSO session.',
  });
  const store = new SsoTokenStore({ ...sso, profileName: 'user' });
  await store.saveToken({ accessToken: 'token', expiresAt: Date.now() + 3_600_000 });
  expect(await accountAfter([profile('role', { sourceProfile: 'user', roleArn: ADMIN }), user])).toBe('444455556666');
});

const circular = 'Profile a has a circular source_profile chain.';

// The rows are built once, when the module loads and before any server runs. Each profile object
// is used by a single test, so what resolving changes on it reaches no other row.
test.each<[string, [AwsProfile, ...AwsProfile[]], object]>([
  ['is its own source', [withKeys('a', { sourceProfile: 'a' })], { message: circular }],
  [
    'leads back to itself',
    [profile('a', { sourceProfile: 'b' }), profile('b', { sourceProfile: 'a' })],
    { message: circular },
  ],
  [
    'names a source that is gone',
    [profile('a', { sourceProfile: 'b' }), profile('b', { sourceProfile: 'c' })],
    { message: 'Source profile c for b no longer exists.' },
  ],
  [
    'has a role and only the keys of another account at hand',
    [profile('a', { roleArn: READER })],
    { message: 'Profile a has role_arn but no usable source_profile.' },
  ],
  [
    'has a role over a source without keys',
    [profile('a', { roleArn: READER, sourceProfile: 'b' }), profile('b')],
    { message: 'Profile a has role_arn but no usable source_profile.' },
  ],
  [
    'has no keys',
    [profile('a')],
    {
      message: 'AWS rejected the refreshed credentials for profile a: could not load credentials for profile a',
    },
  ],
  ['has broken sign-on settings', [profile('a', { ssoConfigError: 'No region.' })], { message: 'No region.' }],
  [
    'needs a code for its source',
    [profile('a', { roleArn: READER, sourceProfile: 'b' }), withKeys('b', { mfaSerial: DEVICE })],
    { code: 'MFA_REQUIRED', mfaSerial: DEVICE, message: 'Enter an MFA code to reload profile b.' },
  ],
])('a profile that %s fails and never reaches AWS', async (_case, profiles, error) => {
  // The row is spread last, so the MFA row replaces the general code with MFA_REQUIRED.
  await expect(accountAfter(profiles)).rejects.toMatchObject({ code: AUTHENTICATION_FAILED, ...error });
  expect(aws.calls).toEqual([]);
});

test.each([
  ['AWS has refused', { error: { code: 'InvalidClientTokenId' } }, /^AWS rejected the refreshed credentials/],
  ['nobody has judged', { cut: 'before' }, /^AWS could not be asked about profile a: The connection .* broke off/],
] as const)('keys that %s are said to be so', async (_case, answer, message) => {
  // A refusal is a verdict on the keys, while a connection cut before the answer says nothing
  // about them. The two messages must not be confused, or a network fault would send the user
  // looking for new keys.
  aws.script('GetCallerIdentity', answer);
  await expect(accountAfter([withKeys('a')])).rejects.toMatchObject({ message: expect.stringMatching(message) });
});

test('an MFA code opens a session of the long-term keys, of the source when the profile has none', async () => {
  const own = withKeys('own', { mfaSerial: DEVICE });
  // Kept from before the call, which replaces the profile's credentials with the session.
  const keys = own.credentials;
  expect(await accountAfter([own], { mfaCode: '123456' })).toBe(aws.accountOf('AKIAOWN'));
  expect(isMfaSessionCredentials(own.credentials)).toBe(true);
  expect(own.longTermCredentials).toBe(keys);
  // The next code builds on the keys again, since AWS lets no session request another one.
  expect(await accountAfter([own], { mfaCode: '123456' })).toBe(aws.accountOf('AKIAOWN'));

  const heir = profile('heir', { sourceProfile: 'base', mfaSerial: DEVICE });
  expect(await accountAfter([heir, withKeys('base')], { mfaCode: '123456' })).toBe(aws.accountOf('AKIABASE'));
});

test('a role with an MFA device takes the code in one request, also when its source has the same device', async () => {
  const role = profile('role', { sourceProfile: 'base', mfaSerial: DEVICE, roleArn: READER });
  const base = withKeys('base', { mfaSerial: DEVICE });
  expect(await accountAfter([role, base], { mfaCode: '123456' })).toBe('111122223333');
  // A code is accepted only once, so opening a session for the source first would use it up. The
  // role request carries it instead, and the second call is only the validation.
  expect(aws.calls.map(call => call.operation)).toEqual(['AssumeRole', 'GetCallerIdentity']);
  expect(aws.calls[0]?.input).toMatchObject({ SerialNumber: DEVICE, TokenCode: '123456' });
});

test('a source that has just been authenticated is not asked again', async () => {
  const base = withKeys('base', { mfaSerial: DEVICE });
  await accountAfter([base], { mfaCode: '123456' });
  const session = base.credentials;
  const role = profile('role', { sourceProfile: 'base', roleArn: READER });
  // No code is given here. Unless "base" were listed as authenticated, its device would demand
  // one, as in the MFA row of the table above.
  expect(await accountAfter([role, base], { authenticated: ['base'] })).toBe('111122223333');
  expect(base.credentials).toBe(session);
  expect(aws.callsOf('AssumeRole')[0]?.accessKeyId).toBe(session?.accessKeyId);
});

test('an MFA session ends for good, and says so in every call', async () => {
  const own = withKeys('own', { mfaSerial: DEVICE });
  await accountAfter([own], { mfaCode: '123456' });
  await expect(own.credentials?.refresh()).rejects.toMatchObject({
    code: 'ExpiredToken',
    message: 'The MFA session for profile own has expired. Enter a new MFA code to continue.',
  });
  // Still the one from the start: the refresh fails before it sends anything, as the code is
  // already spent.
  expect(aws.callsOf('GetSessionToken')).toHaveLength(1);
});

test('a role is requested at the global address once the regional one turns out to be off', async () => {
  aws.script('AssumeRole', {
    when: call => call.host !== 'sts.amazonaws.com',
    error: { code: 'RegionDisabledException', message: 'STS is not activated in this region', status: 403 },
  });
  const role = profile('role', { sourceProfile: 'base', roleArn: READER, defaultRegion: 'af-south-1' });
  expect(await accountAfter([role, withKeys('base')])).toBe('111122223333');
  await role.credentials?.refresh();
  // The first load is refused at the regional address and repeats at the global one. The
  // credentials remember this, so the refresh goes straight to the global address: three calls,
  // not four.
  expect(aws.callsOf('AssumeRole').map(call => call.host)).toEqual([
    'sts.af-south-1.amazonaws.com',
    'sts.amazonaws.com',
    'sts.amazonaws.com',
  ]);
});

test('a check that hangs ends with the reason of its cancellation', async () => {
  aws.script('GetCallerIdentity', { hang: 'before' });
  const cancellation = new AbortController();
  const check = validateReloadCredentials(withKeys('slow'), cancellation.signal);
  // Waits until the request has reached the server, so that the abort hits a call under way and
  // not one still to be sent.
  await expect.poll(() => aws.calls.length).toBe(1);
  cancellation.abort(new Error('The window closed.'));
  await expect(check).rejects.toThrow('The window closed.');
});
