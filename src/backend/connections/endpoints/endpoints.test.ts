/*
 * Checks how endpoint addresses are normalized, tested and turned into a profile, mostly against a
 * fake AWS that is started anew for each test. A test scripts the fake's answer to ListTables,
 * runs the code, then compares the result and often the calls that the fake recorded. For an
 * untrusted certificate or an answer that never ends, a test starts a small server of its own on
 * 127.0.0.1. Order matters where the fake is closed halfway or its replies are scripted one after
 * the other.
 */
import { createServer, type RequestListener } from 'node:http';
import { createServer as createTlsServer } from 'node:https';
import type { AddressInfo } from 'node:net';
import { beforeEach, describe, expect, test } from 'vitest';
import { createCertificate } from '../../../../test/support/certificate';
import { type FakeAws, startFakeAws } from '../../../../test/support/fakeAws';
import type { SendFunction } from '../../../shared/protocol/messaging';
import { StaticCredentials } from '../ManagedCredentials';
import { createLocalEndpointProfile } from './createLocalEndpointProfile';
import { endpointCredentials } from './endpointCredentials';
import { handleTestLocalDynamodbConnection } from './handleTestLocalDynamodbConnection';
import { localEndpointCandidates, localEndpointId } from './localEndpoints';
import { normalizeEndpointUrl } from './normalizeEndpointUrl';
import { testEndpoint } from './testEndpoint';

let aws: FakeAws;

beforeEach(async () => {
  aws = await startFakeAws({ tables: 'shared' });
  // Vitest runs a function returned from beforeEach as the cleanup after the test. One test below
  // closes the fake itself, so `close` has to bear a second call.
  return aws.close;
});

describe('addresses', () => {
  test.each([
    ['HTTP://LocalHost:8000/', 'http://localhost:8000'],
    [' http://me:pw@localhost:8000?x=1#y ', 'http://localhost:8000'],
    ['https://db.test:443/path///', 'https://db.test/path'],
    ['http://[::1]:8000', 'http://[::1]:8000'],
  ])('%s is %s', (written, normalized) => {
    expect(normalizeEndpointUrl(written)).toBe(normalized);
    expect(localEndpointId(written)).toBe(localEndpointId(normalized));
    expect(localEndpointId(written)).toMatch(/^local-dynamodb-[0-9a-f]{12}$/);
  });

  // `localhost:8000` gets another message than `localhost` because it does parse as a URL, with
  // `localhost:` as its scheme, and fails only at the check of the protocol.
  test.each([
    [' ', 'Enter an endpoint URL beginning with http:// or https://.'],
    ['localhost', 'Invalid endpoint URL. Include http:// or https:// and bracket IPv6 addresses.'],
    ['http://::1:8000', 'Invalid endpoint URL. Include http:// or https:// and bracket IPv6 addresses.'],
    ['localhost:8000', 'DynamoDB endpoints must use http:// or https://.'],
  ])('%j is none', async (written, message) => {
    const endpoint = written.trim();
    expect(await testEndpoint(written)).toMatchObject({ endpoint, ok: false, errorCode: 'invalid-endpoint', message });
  });

  test('the usual ones are tried beside the configured port', () => {
    const ports = (port: unknown) => localEndpointCandidates(port).map(address => new URL(address).port);
    expect(ports(9000)).toEqual(['9000', '8000', '4566', '4569', '8000', '4566']);
    // Port 8000 is valid but already among the usual ones, so the Set drops the repeat. The others
    // are no port: out of range, not whole, a string or absent. Five addresses are left either
    // way.
    for (const port of [8000, 0, 1.5, 70_000, '9000', undefined]) expect(ports(port)).toHaveLength(5);
  });
});

// The rows follow the precedence: the user in the address wins over the profile's keys, these over
// the chosen access key, and that over the built-in one. `me%40x` is decoded, while `p%ZZ` is no
// valid escape and has to come through unchanged.
test.each([
  ['user and password of the address', 'http://me%40x:p%ZZ@h', 'AKIAOWN', 'other', ['me@x', 'p%ZZ']],
  ['a user without password', 'http://me@h', 'AKIAOWN', 'other', ['me', 'me']],
  ['the keys of the profile', 'http://h', 'AKIAOWN', 'other', ['AKIAOWN', 'secret']],
  ['the chosen access key', 'http://h', undefined, ' other ', ['other', 'other']],
  ['the built-in key', 'http://h', undefined, ' ', ['kelpwarmsitoz', 'kelpwarmsitoz']],
])('requests are signed with %s', async (_case, endpointUrl, accessKeyId, override, expected) => {
  const credentials = accessKeyId ? new StaticCredentials({ accessKeyId, secretAccessKey: 'secret' }) : undefined;
  const keys = await endpointCredentials({ endpointUrl, credentials }, override).get();
  expect([keys.accessKeyId, keys.secretAccessKey]).toEqual(expected);
});

describe('a test of an endpoint', () => {
  test.each([
    [{ 'x-localstack-version': '3.1' }, { service: 'LocalStack', version: '3.1' }],
    [{ server: 'LocalStack/2' }, { service: 'LocalStack', version: 'LocalStack/2' }],
    [{ Server: 'Jetty(12.0.8)' }, { service: 'DynamoDB Local', version: 'Jetty(12.0.8)' }],
    [{ server: 'dynamodb-local' }, { service: 'DynamoDB Local' }],
    [{}, { service: 'DynamoDB-compatible', version: undefined }],
  ])('tells the service by the headers %j', async (headers, expected) => {
    aws.script('ListTables', { headers });
    expect(await testEndpoint(`${aws.url}/`)).toMatchObject({ endpoint: aws.url, ok: true, ...expected });
    // toMatchObject also compares the length of an array, so this proves a single request with the
    // default region and key.
    expect(aws.calls).toMatchObject([{ region: 'us-east-1', accessKeyId: 'kelpwarmsitoz', input: { Limit: 1 } }]);
  });

  const json = { 'content-type': 'application/json' };
  // `{}` with status 200 is readable JSON, so testEndpoint has to notice the absent TableNames
  // itself; the cut-off body already fails in the client.
  test.each([
    ['a web page', { headers: { 'content-type': 'text/html' }, body: '<p>' }, 'wrong-service', 'did not return'],
    ['an unknown path', { status: 404, headers: json, body: '{}' }, 'wrong-service', 'does not support the DynamoDB'],
    ['no list', { headers: json, body: '{}' }, 'malformed-response', 'malformed or incomplete'],
    ['no JSON', { headers: json, body: '{"TableNames":' }, 'malformed-response', 'malformed or incomplete'],
    [
      'a failure',
      { status: 500, headers: json, body: '{}' },
      'wrong-service',
      'The endpoint returned HTTP 500 instead',
    ],
  ])('says what is wrong with %s', async (_case, raw, errorCode, message) => {
    aws.script('ListTables', { raw: { status: 200, ...raw } });
    expect(await testEndpoint(aws.url)).toMatchObject({ errorCode, message: expect.stringContaining(message) });
  });

  test('says that the keys were refused', async () => {
    aws.script('ListTables', { error: { code: 'UnrecognizedClientException' } });
    expect(await testEndpoint(aws.url)).toMatchObject({ errorCode: 'auth-signature' });
  });

  test('says that nobody listens, or not to HTTPS', async () => {
    // Speaks TLS to the plain HTTP port, so this has to come before the fake is closed.
    expect(await testEndpoint(aws.url.replace('http', 'https'))).toMatchObject({ errorCode: 'tls-protocol' });
    await aws.close();
    expect(await testEndpoint(aws.url)).toMatchObject({ ok: false, errorCode: 'connection-refused' });
    // The top-level domain `invalid` is reserved and never resolves, so this fails at the name
    // lookup.
    expect(await testEndpoint('http://nowhere.invalid')).toMatchObject({ errorCode: 'network-error' });
  });

  test('says that the certificate is not trusted', async () => {
    const { identity, dispose } = createCertificate('IP:127.0.0.1');
    const server = createTlsServer(identity).listen(0, '127.0.0.1');
    // Port 0 lets the system choose a free port, which address() can tell only once the server
    // listens.
    await new Promise(resolve => server.once('listening', resolve));
    const { port } = server.address() as AddressInfo;
    expect(await testEndpoint(`https://127.0.0.1:${port}`)).toMatchObject({ errorCode: 'tls-certificate' });
    server.close();
    dispose();
  });

  // The second listener sends a space every 20 ms, so a limit of 50 ms on silence alone would not
  // be reached. Only a deadline for the whole exchange ends it.
  test.each<[string, RequestListener]>([
    ['never answers', () => {}],
    [
      'never stops answering',
      (_request, response) => {
        response.writeHead(200, json);
        const timer = setInterval(() => response.write(' '), 20);
        response.once('close', () => clearInterval(timer));
      },
    ],
  ])('ends in time when a service %s', async (_case, listener) => {
    const server = createServer(listener).listen(0, '127.0.0.1');
    await new Promise(resolve => server.once('listening', resolve));
    const { port } = server.address() as AddressInfo;
    const result = await testEndpoint(`http://127.0.0.1:${port}`, { timeoutMs: 10 });
    expect(result).toMatchObject({ ok: false, errorCode: 'timeout' });
    // The 10 ms asked for are raised to 50; 45 leaves room for rounding and early timers. The
    // upper bound is below the default of 1.2 seconds, so it also shows that the option was
    // heeded.
    expect(result.latencyMs).toBeGreaterThanOrEqual(45);
    expect(result.latencyMs).toBeLessThan(1000);
    // close() alone would wait for connections that are still open.
    server.closeAllConnections();
    server.close();
  });

  test('is made once for each endpoint that the page names', async () => {
    const sent: unknown[] = [];
    const send: SendFunction = (channel, ...payload) => void sent.push([channel, ...payload]);
    const test = handleTestLocalDynamodbConnection(send);
    // The first and the last share a key, so three addresses give two results. `nonsense` fails
    // before a request is sent, which leaves one call to the fake.
    const endpoints = [aws.url, 'nonsense', `${aws.url}/`];
    await test({ sender: { send } }, { requestId: 'r1', endpoints, region: 'eu-west-1', overrideAccessKey: ' mine ' });
    expect(sent).toMatchObject([
      [
        'TEST_LOCAL_DYNAMODB_CONNECTION_RESULT',
        {
          requestId: 'r1',
          results: [
            { endpoint: aws.url, ok: true },
            { endpoint: 'nonsense', ok: false },
          ],
        },
      ],
    ]);
    expect(aws.calls).toMatchObject([{ accessKeyId: 'mine', region: 'eu-west-1' }]);
  });
});

describe('a database that was found', () => {
  test('becomes a profile with the tables of its regions', async () => {
    // LastEvaluatedTableName makes the code ask for a second page; `b` stands on both pages and
    // must appear once.
    aws.script('ListTables', { times: 1, reply: { TableNames: ['a', 'b'], LastEvaluatedTableName: 'b' } });
    aws.script('ListTables', { times: 1, reply: { TableNames: ['b', 'c'] } });
    const profile = await createLocalEndpointProfile({ endpoint: `${aws.url}/`, regions: ['', ''] });
    expect(profile).toMatchObject({
      name: `Local DynamoDB — ${aws.url}`,
      endpointUrl: aws.url,
      localEndpoint: true,
      regions: [{ name: 'us-east-1' }],
    });
    expect(profile.regions[0]?.tables).toEqual(['a', 'b', 'c']);
    expect(aws.callsOf('ListTables').at(-1)).toMatchObject({ region: 'us-east-1', accessKeyId: 'kelpwarmsitoz' });
  });

  test('keeps the failure of one region to that region, and stops when told to', async () => {
    aws.script('ListTables', { when: ({ region }) => region === 'eu-west-1', error: { code: 'ValidationException' } });
    const options = { endpoint: aws.url, regions: ['us-east-1', 'eu-west-1'] };
    const { regions } = await createLocalEndpointProfile(options);
    expect(regions).toMatchObject([{ name: 'us-east-1', empty: true }, { error: { region: 'eu-west-1' } }]);
    // An aborted signal rejects the whole call with its own reason, whereas the failure of a
    // region ends up in that region's record.
    const signal = AbortSignal.abort(new Error('The window closed.'));
    await expect(createLocalEndpointProfile({ ...options, signal })).rejects.toThrow('The window closed.');
  });
});
