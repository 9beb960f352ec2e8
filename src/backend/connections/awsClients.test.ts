/*
 * Checks the AWS clients from outside, by what they send and how their calls fail. Most tests talk
 * to a fake AWS that is started anew for each test and records the calls it gets, with their key,
 * region and headers. Tests about connections and broken answers start a small HTTP server of
 * their own and pass its address as `endpoint`. Because clients are cached by credentials and
 * settings, tests that use `dev` with equal options get the same client.
 */
import { createServer, type RequestListener, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type FakeAws, startFakeAws } from '../../../test/support/fakeAws';
import { createHome } from '../../../test/support/home';
import { accountClient, documentClient, dynamoDbClient, ssoClient, stsClient } from './awsClients';
import { sendAwsRequestsTo } from './clients/awsStandIn';
import { type AwsKeys, ManagedCredentials, StaticCredentials } from './ManagedCredentials';

let aws: FakeAws;
/**
 * One object for all tests: the client cache goes by the identity of the credentials, so clients
 * built with it outlive a single test.
 */
const credentials = new StaticCredentials({ accessKeyId: 'AKIADEV', secretAccessKey: 'secret' });
const dev = { profile: 'dev', region: 'eu-west-1', credentials };

beforeEach(async () => {
  aws = await startFakeAws();
  sendAwsRequestsTo(aws.url);
});

afterEach(async () => {
  sendAwsRequestsTo();
  vi.unstubAllEnvs();
  await aws.close();
});

describe('what stands elsewhere on the machine', () => {
  beforeEach(async () => {
    // Every value here differs from what the tests expect, so a setting taken from these files
    // would show in the host, the region or the key of a call.
    const home = await createHome({
      credentials: '[default]\naws_access_key_id = AKIADEFAULT\naws_secret_access_key = secret\n',
      config: '[default]\nendpoint_url = http://127.0.0.1:1\nregion = us-east-2\nuse_fips_endpoint = true\n',
    });
    vi.stubEnv('HOME', home.directory);
    vi.stubEnv('AWS_ACCESS_KEY_ID', 'AKIAENVIRONMENT');
    vi.stubEnv('AWS_SECRET_ACCESS_KEY', 'secret');
    // Vitest runs a function returned from `beforeEach` as cleanup after the test.
    return home.dispose;
  });

  // The rows hold functions, so that each client is built inside its test, after the environment
  // has been set. None of them passes credentials.
  test.each([
    ['DynamoDB', () => dynamoDbClient({ profile: 'bare', region: 'eu-west-1' }).listTables({})],
    ['documents', () => documentClient({ profile: 'bare', region: 'eu-west-1' }).scan({ TableName: 'a' })],
    ['STS', () => stsClient({ profile: 'bare', region: 'eu-west-1' }).getCallerIdentity({})],
    ['the account', () => accountClient({ profile: 'bare', region: 'eu-west-1' }).listRegions({})],
  ])('never lets a profile without keys ask for %s with the keys of another account', async (_service, call) => {
    await expect(call()).rejects.toMatchObject({
      code: 'CredentialsError',
      message: 'could not load credentials for profile bare',
    });
    // The failure comes while the keys for signing are fetched, so nothing has reached the
    // service.
    expect(aws.calls).toEqual([]);
  });

  test('does not change where a profile connects', async () => {
    await dynamoDbClient(dev).listTables({});
    expect(aws.calls).toMatchObject([
      { accessKeyId: 'AKIADEV', region: 'eu-west-1', headers: { host: 'dynamodb.eu-west-1.amazonaws.com' } },
    ]);
  });
});

// Three clients take part: STS learns the time from the `date` header, the credentials judge their
// expiry by it, and the document client signs with it.
test('when the clock of the computer is wrong, the time that AWS told one client counts for all', async () => {
  const inAnHour = Date.now() + 3_600_000;
  aws.script('GetCallerIdentity', { headers: { date: new Date(inAnHour).toUTCString() } });
  await stsClient(dev).getCallerIdentity({});
  // By the clock of the computer these keys last another 59 minutes; by the time AWS told, they
  // ran out a minute ago.
  const keys = { accessKeyId: 'AKIADEV', secretAccessKey: 'secret', expiration: new Date(inAnHour - 60_000) };
  expect(new StaticCredentials(keys).needsRefresh()).toBe(true);
  // Only the signed header of the request matters, so a failure of the scan itself is ignored.
  await documentClient(dev)
    .scan({ TableName: 'a' })
    .catch(() => {});
  const signed = String(aws.callsOf('Scan')[0]?.headers['x-amz-date']);
  // Puts dashes and colons into the compact time of the header, as `Date.parse` needs them.
  const time = Date.parse(signed.replace(/(....)(..)(..)T(..)(..)(..)Z/, '$1-$2-$3T$4:$5:$6Z'));
  expect(Math.abs(time - inAnHour)).toBeLessThan(60_000);
});

test('a client signs with the keys that its credentials have by then', async () => {
  const numbered = new NumberedCredentials();
  const client = dynamoDbClient({ ...dev, credentials: numbered });
  await client.listTables({});
  await client.listTables({});
  // Two refreshes at once share one load, so the next key is AKIA2 and not AKIA3.
  await Promise.all([numbered.refresh(), numbered.refresh()]);
  await client.listTables({});
  expect(aws.calls.map(call => call.accessKeyId)).toEqual(['AKIA1', 'AKIA1', 'AKIA2']);
});

/**
 * Numbers its keys by load, which makes each renewal visible in a call. They carry no expiration,
 * so after the first load only an explicit `refresh` brings new ones.
 */
class NumberedCredentials extends ManagedCredentials {
  #number = 0;
  protected async load(): Promise<AwsKeys> {
    this.#number += 1;
    return { accessKeyId: `AKIA${this.#number}`, secretAccessKey: 'secret' };
  }
}

test('a connection without work is closed before the service does it', async () => {
  const server = createServer(answer(200, '{"TableNames":[]}'));
  server.keepAliveTimeout = 2_000;
  // Set up before the request, as the connection is opened by it. `end` fires when the client
  // closes its side, which tells this apart from the server's own timeout.
  const closed = new Promise<number>(resolve => {
    server.on('connection', socket => socket.once('end', () => resolve(performance.now())));
  });
  await listen(server);
  await dynamoDbClient({ ...dev, endpoint: addressOf(server) }).listTables({});
  // Taken after the answer, so the difference is the idle time: the client has to hang up within
  // 1.9 seconds, ahead of the server's 2.
  const start = performance.now();
  expect((await closed) - start).toBeLessThan(1_900);
  server.close();
});

test('tables of one profile and region share a client, profiles do not', () => {
  const other = new StaticCredentials({ accessKeyId: 'AKIAOTHER', secretAccessKey: 'secret' });
  // The spreads make separate but equal option objects, so the match rests on their content.
  // Credentials are the exception: they are compared as objects.
  expect(dynamoDbClient({ ...dev })).toBe(dynamoDbClient({ ...dev }));
  expect(dynamoDbClient({ ...dev, credentials: other })).not.toBe(dynamoDbClient(dev));
  expect(dynamoDbClient({ ...dev, region: 'us-east-1' })).not.toBe(dynamoDbClient(dev));
  expect(dynamoDbClient({ ...dev, endpoint: aws.url })).not.toBe(dynamoDbClient(dev));
});

test('the legacy mode of STS reaches the address of all regions', async () => {
  // The same region is given twice, but the legacy call is also signed for us-east-1, since the
  // global address belongs to that region.
  await stsClient({ ...dev, region: 'eu-south-2' }).getCallerIdentity({});
  await stsClient({ ...dev, region: 'eu-south-2', stsEndpointMode: 'legacy' }).getCallerIdentity({});
  expect(aws.calls).toMatchObject([
    { region: 'eu-south-2', headers: { host: 'sts.eu-south-2.amazonaws.com' } },
    { region: 'us-east-1', headers: { host: 'sts.amazonaws.com' } },
  ]);
});

test('single sign-on needs no keys', async () => {
  aws.script('GetRoleCredentials', { reply: { roleCredentials: { accessKeyId: 'AKIAROLE' } } });
  // No credentials are passed: the call proves itself with `accessToken` and is not signed.
  const client = ssoClient({ profile: 'bare', region: 'eu-west-1' });
  const reply = await client.getRoleCredentials({ accessToken: 'a', accountId: '1', roleName: 'r' });
  expect(reply.roleCredentials?.accessKeyId).toBe('AKIAROLE');
});

test.each([
  { throttlingOnly: true, code: 'InternalServerError', status: 500, calls: 1 },
  { throttlingOnly: true, code: 'ThrottlingException', status: 400, calls: 3 },
  { throttlingOnly: false, code: 'InternalServerError', status: 500, calls: 3 },
])(
  'throttlingOnly $throttlingOnly sends a call $calls times after $code',
  async ({ calls, code, status, ...only }) => {
    aws.script('UpdateItem', { error: { code, status } });
    // Two retries allow three attempts in all. With `throttlingOnly`, a 500 ends after the first,
    // while throttling still uses all three.
    const client = dynamoDbClient({ ...dev, ...only, retries: 2 });
    const failure = client.updateItem({ TableName: 'a', Key: { id: { S: '1' } } });
    // `retryable` describes the error and not what the client did, so it is true even where the
    // call was sent once.
    await expect(failure).rejects.toMatchObject({ code, statusCode: status, attempts: calls, retryable: true });
    expect(aws.callsOf('UpdateItem')).toHaveLength(calls);
  },
  20_000,
);

describe('a failed call says', () => {
  // Each row holds the end of the test's name, how the server behaves, and the fields the error
  // must have. The listener that does nothing leaves the request open until the 200 ms timeout
  // ends it.
  const answers: [string, RequestListener, object][] = [
    [
      'what the service refused',
      answer(400, '{"__type":"a#ExpiredTokenException","message":"expired"}'),
      {
        code: 'ExpiredTokenException',
        message: 'expired',
        statusCode: 400,
        requestId: 'REQ1',
        attempts: 1,
        retryable: false,
        time: expect.any(Date),
      },
    ],
    [
      'that the answer was no data',
      answer(200, '<p>'),
      { code: 'SyntaxError', statusCode: 200, message: expect.not.stringContaining('$response') },
    ],
    ['that no answer came', () => {}, { code: 'TimeoutError', message: 'The connection to 127.0.0.1 timed out.' }],
    [
      'that the other side hung up',
      request => request.socket.destroy(),
      {
        code: 'NetworkingError',
        errno: 'ECONNRESET',
        retryable: true,
        message: 'The connection to 127.0.0.1 broke off.',
      },
    ],
    [
      'that a proxy answered in the place of the service',
      (_request, response) => {
        response.writeHead(502, { 'content-type': 'text/html; charset=utf-8' }).end('<html>Bad gateway</html>');
      },
      {
        statusCode: 502,
        retryable: true,
        message:
          'The server at 127.0.0.1 answered with a web page instead of data (HTTP 502). A proxy may stand in between.',
      },
    ],
    [
      'that the answer broke off',
      (_request, response) => {
        // Promises 100 bytes and sends one. The delay lets the headers and that byte go out first,
        // so the break falls within the body.
        response.writeHead(200, { 'content-length': 100 }).write('{');
        setTimeout(() => response.destroy(), 20);
      },
      { code: 'NetworkingError', errno: 'ECONNRESET' },
    ],
  ];

  test.each(answers)('%s', async (_what, listener, expected) => {
    const server = createServer(listener);
    await listen(server);
    // Without retries each behaviour is met once, which also keeps `attempts` at 1.
    const failure = await dynamoDbClient({ ...dev, endpoint: addressOf(server), retries: 0, timeoutMs: 200 })
      .listTables({})
      .catch((error: unknown) => error);
    server.close();
    // `close` only stops new connections; those still open, such as the unanswered one, have to be
    // ended as well.
    server.closeAllConnections();
    expect(failure).toMatchObject(expected);
    // `toMatchObject` ignores extra fields, so a status that should be absent needs its own check.
    // The answer that broke off has none either, although its headers said 200.
    if (!('statusCode' in expected)) expect(failure).not.toHaveProperty('statusCode');
  });

  test('that nobody listens, and where', async () => {
    const failure = dynamoDbClient({ ...dev, endpoint: 'http://127.0.0.1:1', retries: 0 }).listTables({});
    await expect(failure).rejects.toMatchObject({
      code: 'NetworkingError',
      errno: 'ECONNREFUSED',
      hostname: '127.0.0.1',
      cause: expect.objectContaining({ code: 'ECONNREFUSED' }),
    });
  });

  test('that it was aborted', async () => {
    // The signal is aborted before the call starts.
    const failure = dynamoDbClient(dev).listTables({}, { abortSignal: AbortSignal.abort() });
    await expect(failure).rejects.toMatchObject({ name: 'AbortError' });
  });
});

function listen(server: Server): Promise<void> {
  // Port 0 lets the system pick a free one, so `addressOf` can be used only after this has
  // resolved.
  return new Promise(resolve => server.listen(0, '127.0.0.1', resolve));
}

function addressOf(server: Server): string {
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
}

/**
 * Sends the request id along, which the first row of the failures expects back as `requestId`.
 */
function answer(status: number, body: string): RequestListener {
  return (_request, response) => response.writeHead(status, { 'x-amzn-requestid': 'REQ1' }).end(body);
}
