/*
 * Drives real AWS SDK clients against the fake server to pin down which credentials it accepts,
 * where tables live, how scripted answers are used up and what becomes of calls that hang. A new
 * server is started before each test and closed after it, so keys, scripts, tables and recorded
 * calls do not carry over. Clients are built inside the tests through options(), because the
 * address of the server is known only once it is listening.
 */
import { Account } from '@aws-sdk/client-account';
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { SSO } from '@aws-sdk/client-sso';
import { SSOOIDC } from '@aws-sdk/client-sso-oidc';
import { STS } from '@aws-sdk/client-sts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { createTable } from './createTable';
import { type FakeAws, startFakeAws } from './fakeAws';

let aws: FakeAws;
const ownKeys = { accessKeyId: 'AKIAONE', secretAccessKey: 'secret' };

beforeEach(async () => {
  aws = await startFakeAws();
});

afterEach(async () => {
  await aws.close();
});

function options(credentials: { accessKeyId: string; secretAccessKey: string } = ownKeys) {
  // One attempt switches off the retries of the SDK. With them, a scripted error that applies once
  // would be used up by a hidden first attempt, and the test would see the answer after it.
  return { endpoint: aws.url, region: 'eu-west-1', credentials, maxAttempts: 1 };
}

async function assumeRole() {
  // The account and role name in this ARN and the session name come back in the caller's ARN:
  // role/reader with session test becomes assumed-role/reader/test.
  const role = { RoleArn: 'arn:aws:iam::111122223333:role/reader', RoleSessionName: 'test' };
  const { Credentials } = await new STS(options()).assumeRole(role);
  return {
    accessKeyId: Credentials?.AccessKeyId ?? '',
    secretAccessKey: Credentials?.SecretAccessKey ?? '',
    sessionToken: Credentials?.SessionToken ?? '',
  };
}

test('a role gives keys of its account, which can end', async () => {
  const keys = await assumeRole();
  expect(await new STS(options(keys)).getCallerIdentity({})).toMatchObject({
    Account: '111122223333',
    Arn: 'arn:aws:sts::111122223333:assumed-role/reader/test',
  });
  // Keys of a role count only together with their session token, so the same pair without it must
  // be refused.
  const { sessionToken: _, ...withoutToken } = keys;
  await expect(new DynamoDB(options(withoutToken)).listTables({})).rejects.toThrow(
    'token included in the request is invalid',
  );
  // Ending the access key works for every service at once, but the name of the error depends on
  // the service: DynamoDB adds "Exception" to it and STS does not.
  aws.expire(keys.accessKeyId);
  await expect(new DynamoDB(options(keys)).listTables({})).rejects.toMatchObject({ name: 'ExpiredTokenException' });
  await expect(new STS(options(keys)).getCallerIdentity({})).rejects.toMatchObject({ name: 'ExpiredToken' });
});

test('a wrong MFA code gives no session', async () => {
  const sts = new STS(options());
  // The device belongs to the account that the fake gives to this key, so its number is built from
  // accountOf rather than from a fixed account.
  const SerialNumber = `arn:aws:iam::${aws.accountOf('AKIAONE')}:mfa/me`;
  await expect(sts.getSessionToken({ SerialNumber, TokenCode: '000000' })).rejects.toMatchObject({
    name: 'AccessDenied',
  });
  // The same device with another code succeeds, which shows that the code alone caused the refusal
  // above.
  const { Credentials } = await sts.getSessionToken({ SerialNumber, TokenCode: '123456' });
  expect(Credentials?.Expiration?.getTime()).toBeGreaterThan(Date.now());
});

test('single sign-on leads from a registration to role keys', async () => {
  const oidc = new SSOOIDC(options());
  const { clientId, clientSecret } = await oidc.registerClient({ clientName: 'sorvanta', clientType: 'public' });
  const client = { clientId, clientSecret };
  const { deviceCode } = await oidc.startDeviceAuthorization({ ...client, startUrl: 'https://start.test' });
  const grant = { ...client, deviceCode, grantType: 'urn:ietf:params:oauth:grant-type:device_code' };
  // Plays the user who has not yet confirmed in the browser. The script covers one call, so the
  // first poll is told to wait and the second, with the same grant, gets the token.
  aws.script('CreateToken', { times: 1, error: { code: 'AuthorizationPendingException' } });
  await expect(oidc.createToken(grant)).rejects.toMatchObject({ name: 'AuthorizationPendingException' });
  const { accessToken = '' } = await oidc.createToken(grant);

  const role = { accessToken, accountId: '444455556666', roleName: 'admin' };
  const sso = new SSO(options());
  const { roleCredentials } = await sso.getRoleCredentials(role);
  expect(aws.accountOf(roleCredentials?.accessKeyId ?? '')).toBe('444455556666');
  aws.expire(accessToken);
  await expect(sso.getRoleCredentials(role)).rejects.toMatchObject({ name: 'UnauthorizedException' });
  // The grant that succeeded before now fails because its client registration has ended,
  // separately from the access token ended above.
  aws.expire(clientId ?? '');
  await expect(oidc.createToken(grant)).rejects.toMatchObject({ name: 'InvalidClientException' });
});

test('regions come in pages, and those without opt-in refuse calls', async () => {
  const account = new Account(options());
  const first = await account.listRegions({ MaxResults: 30 });
  const second = await account.listRegions({ MaxResults: 30, NextToken: first.NextToken });
  // There are 34 regions: a full page of 30, then the remaining 4. A missing NextToken marks the
  // last page.
  expect([first.Regions?.length, second.Regions?.length, second.NextToken]).toEqual([30, 4, undefined]);
  await expect(new DynamoDB({ ...options(), region: 'af-south-1' }).listTables({})).rejects.toMatchObject({
    name: 'UnrecognizedClientException',
  });
});

test('tables belong to one account and region', async () => {
  await createTable(new DynamoDB(options()), 'mine');
  // The change is spread last, so it replaces the region or the credentials of the ordinary
  // options and leaves the rest alone.
  const tablesSeen = async (change: object): Promise<string[] | undefined> =>
    (await new DynamoDB({ ...options(), ...change }).listTables({})).TableNames;
  expect(await tablesSeen({})).toEqual(['mine']);
  expect(await tablesSeen({ region: 'us-east-1' })).toEqual([]);
  // A key that the fake did not issue has an account of its own, so this second key looks into
  // another, empty set of tables even in the same region.
  expect(await tablesSeen({ credentials: { accessKeyId: 'AKIATWO', secretAccessKey: 'secret' } })).toEqual([]);
});

test('scripted answers apply in their order, then the ordinary one', async () => {
  const dynamo = new DynamoDB(options());
  // Scripts for one operation queue up: this one answers calls 1 and 2, the raw page call 3 and
  // the conditional reply call 4. Call 5 finds none left and gets the real, empty list.
  aws.script('ListTables', { times: 2, error: { code: 'ThrottlingException', message: 'Slow down' } });
  aws.script('ListTables', {
    times: 1,
    raw: { status: 404, headers: { 'content-type': 'text/html' }, body: '<p>no</p>' },
  });
  aws.script('ListTables', {
    times: 1,
    when: call => call.region === 'eu-west-1',
    reply: { TableNames: ['scripted'] },
  });
  // Failures are turned into their HTTP status, so that successes and errors can be compared as
  // one list in the order of the calls.
  const results = [];
  for (let call = 0; call < 5; call += 1) {
    results.push(
      await dynamo.listTables({ Limit: 5 }).then(
        ({ TableNames }) => TableNames,
        error => error.$metadata.httpStatusCode,
      ),
    );
  }
  expect(results).toEqual([400, 400, 404, ['scripted'], []]);
  // Scripted calls are recorded too: the first entry is one that was answered with throttling.
  expect(aws.callsOf('ListTables')[0]).toMatchObject({
    service: 'dynamodb',
    region: 'eu-west-1',
    accessKeyId: 'AKIAONE',
    input: { Limit: 5 },
  });
});

test('a call whose answer is lost has still done its work', async () => {
  // The client gives up after half a second and reports it as an error, since the answer will
  // never come.
  const dynamo = new DynamoDB({ ...options(), requestHandler: { requestTimeout: 500, throwOnRequestTimeout: true } });
  aws.script('CreateTable', { hang: 'after' });
  await expect(createTable(dynamo, 'late')).rejects.toMatchObject({ name: 'TimeoutError' });
  // Listing is not scripted, so it shows the true state: the table exists although its creator saw
  // a timeout.
  expect((await dynamo.listTables({})).TableNames).toEqual(['late']);
});

test('the server closes while calls are waiting for their answers', async () => {
  aws.script('ListTables', { hang: 'before' });
  aws.script('ListBackups', { delayMs: 60_000 });
  const dynamo = new DynamoDB(options());
  // Both promises are gathered before the close, so their rejections are already handled when the
  // connections break.
  const waiting = Promise.allSettled([dynamo.listTables({}), dynamo.listBackups({})]);
  // Closing earlier could come before the requests arrive, and then no call would be waiting on
  // the server.
  await expect.poll(() => aws.calls.length).toBe(2);
  const start = performance.now();
  // The hook after each test closes this server again, so close has to bear a second call.
  await aws.close();
  expect((await waiting).map(result => result.status)).toEqual(['rejected', 'rejected']);
  // The limit lies far below the scripted delay of 60 seconds, so a close that waited for pending
  // answers would fail here.
  expect(performance.now() - start).toBeLessThan(1000);
});
