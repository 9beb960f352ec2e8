import { createServer as createHttpServer } from 'node:http';
import { createServer as createHttpsServer } from 'node:https';
import { type AddressInfo, connect, type Server } from 'node:net';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createCertificate } from '../../../test/support/certificate';
import { dynamoDbClient } from './awsClients';
import { installSdkHttpsAgent } from './clients/connectionPool';
import { installHttpProxy } from './clients/httpProxy';
import { caBundleUnreadableError, isTlsError, tlsRejectedError } from './errors/tlsErrors';
import { toProfileLoadError } from './errors/toProfileLoadError';
import { createHttpsAgent, type HttpsSettingsInput, needsCustomHttpsAgent, resolveHttpsSettings } from './httpsTrust';
import { StaticCredentials } from './ManagedCredentials';

const { path: certificate, identity, dispose } = createCertificate('IP:127.0.0.1');
const tunnels: string[] = [];
let proxyStatus = 200;
let answerMs = 0;
const PROXY_VARIABLES = ['HTTPS_PROXY', 'https_proxy', 'HTTP_PROXY', 'http_proxy', 'NO_PROXY', 'no_proxy'];
let service: Server;
let proxy: Server;

beforeAll(async () => {
  service = createHttpsServer(identity, (_request, response) => {
    setTimeout(() => response.end('{"TableNames":["a"]}'), answerMs);
  });
  proxy = createHttpServer().on('connect', (request, socket) => {
    tunnels.push(request.url ?? '');
    if (proxyStatus !== 200) return socket.end(`HTTP/1.1 ${proxyStatus} No\r\n\r\n`);
    const target = connect(portOf(service), '127.0.0.1', () => {
      socket.write('HTTP/1.1 200 OK\r\n\r\n');
      target.pipe(socket).pipe(target);
    });
    return target;
  });
  for (const server of [service, proxy]) await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
});

beforeEach(() => {
  for (const name of PROXY_VARIABLES) vi.stubEnv(name, '');
});

afterEach(() => {
  answerMs = 0;
  installSdkHttpsAgent();
  vi.unstubAllEnvs();
});

afterAll(() => {
  service.close();
  proxy.close();
  dispose();
});

function portOf(server: Server): number {
  return (server.address() as AddressInfo).port;
}

/** One client all along: changed settings have to reach clients that exist already. */
function listTables(limits: { connectTimeoutMs?: number } = {}) {
  return dynamoDbClient({
    ...limits,
    profile: 'dev',
    region: 'eu-west-1',
    credentials,
    endpoint: `https://127.0.0.1:${portOf(service)}`,
    retries: 0,
  }).listTables({});
}
const credentials = new StaticCredentials({ accessKeyId: 'a', secretAccessKey: 'b' });

function install(input: HttpsSettingsInput): void {
  installSdkHttpsAgent(createHttpsAgent(resolveHttpsSettings(input)));
}

test('an unknown certificate is refused until its file is trusted or the user allows any', async () => {
  const refused = await listTables().catch((error: unknown) => error);
  expect(isTlsError(refused)).toBe(true);
  install({ caPaths: `/nowhere/missing.pem, "${certificate}"` });
  await expect(listTables()).resolves.toMatchObject({ TableNames: ['a'] });
  install({ allowUnauthorizedHttpsConnections: 'true' });
  await expect(listTables()).resolves.toMatchObject({ TableNames: ['a'] });
  install({ allowUnauthorizedHttpsConnections: 'yes' });
  await expect(listTables()).rejects.toMatchObject({ errno: 'DEPTH_ZERO_SELF_SIGNED_CERT' });
});

test('a proxy carries the requests, with the same trust behind it', async () => {
  const address = `http://127.0.0.1:${portOf(proxy)}`;
  install({ proxy: ` ${address} `, caPaths: [certificate] });
  await expect(listTables()).resolves.toMatchObject({ TableNames: ['a'] });
  expect(tunnels).toEqual([`127.0.0.1:${portOf(service)}`]);
  install({ proxy: address });
  expect(isTlsError(await listTables().catch((error: unknown) => error))).toBe(true);
});

test('the environment names a proxy too, with exceptions, and the settings go first', async () => {
  const own = `http://127.0.0.1:${portOf(proxy)}`;
  const isProxied = async (host: string, environment: Record<string, string>, setting?: string) => {
    for (const [name, value] of Object.entries({ NO_PROXY: '', no_proxy: '', ...environment })) vi.stubEnv(name, value);
    install({ caPaths: certificate, allowUnauthorizedHttpsConnections: true, proxy: setting });
    tunnels.length = 0;
    const client = dynamoDbClient({
      profile: 'dev',
      region: 'x',
      credentials,
      endpoint: `https://${host}`,
      retries: 0,
    });
    await client.listTables({}).catch(() => undefined);
    return tunnels.length > 0;
  };
  const https = { HTTPS_PROXY: own.slice(7) };
  expect(await isProxied('aws.invalid', https)).toBe(true);
  expect(await isProxied('127.0.0.1:1', https)).toBe(false);
  for (const exempt of ['*', 'other, .AWS.invalid', 'aws.invalid:443', '*.invalid']) {
    expect([exempt, await isProxied('eu.aws.invalid', { ...https, NO_PROXY: exempt })]).toEqual([exempt, false]);
  }
  expect(await isProxied('aws.invalid', { ...https, no_proxy: 'ws.invalid,aws.invalid:80' })).toBe(true);
  expect(await isProxied('aws.invalid', { HTTPS_PROXY: 'http://127.0.0.1:1', NO_PROXY: '*' }, own)).toBe(true);
});

test('an address without encryption has a proxy of its own', async () => {
  const addresses: string[] = [];
  const plain = createHttpServer(({ url = '', headers }, response) => {
    addresses.push(`${url} ${headers['proxy-authorization']}`);
    response.end('{"TableNames":["a"]}');
  });
  await new Promise<void>(resolve => plain.listen(0, '127.0.0.1', resolve));
  vi.stubEnv('HTTP_PROXY', `http://me:p%40ss@127.0.0.1:${portOf(plain)}`);
  installHttpProxy(resolveHttpsSettings({}).environmentProxies);
  const options = { profile: 'dev', region: 'x', credentials, endpoint: 'http://database.invalid:8000', retries: 0 };
  await expect(dynamoDbClient(options).listTables({})).resolves.toMatchObject({ TableNames: ['a'] });
  expect(addresses).toEqual([`http://database.invalid:8000/ Basic ${btoa('me:p@ss')}`]);
  installHttpProxy();
  plain.close();
});

test.each([
  ['refuses', () => `http://127.0.0.1:${portOf(proxy)}`],
  ['is not there', () => 'http://127.0.0.1:1'],
  ['is no address', () => 'proxy.local:8080'],
])('nothing goes out past a proxy that %s, and the failure names it', async (_what, address) => {
  proxyStatus = 407;
  install({ proxy: address(), caPaths: certificate });
  const failure = await listTables().catch((error: unknown) => error);
  expect(toProfileLoadError(failure, { profile: 'dev', operation: 'load-region' }).code).toBe('AWS_PROXY_ERROR');
});

test('requests that wait for the only connection that the user allows are not given up', async () => {
  install({ maxSockets: '1', caPaths: certificate });
  answerMs = 150;
  const requests = Array.from({ length: 4 }, () => listTables({ connectTimeoutMs: 200 }));
  await expect(Promise.all(requests)).resolves.toHaveLength(4);
});

test('each certificate file counts once, for the first who names it', () => {
  vi.stubEnv('HOME', '/home/me');
  vi.stubEnv('AWS_CA_BUNDLE', '/etc/a.pem');
  vi.stubEnv('NODE_EXTRA_CA_CERTS', '');
  const readable = ['/etc/a.pem', '/home/me/b.pem'];
  const settings = resolveHttpsSettings(
    {
      caPaths: "/etc/a.pem, ~/b.pem, , '/etc/c.pem'",
      profileCaBundles: [
        { profileName: 'dev', path: '/etc/d.pem' },
        { profileName: 'bare', path: undefined },
      ],
    },
    path => {
      if (!readable.includes(path)) throw new Error('ENOENT');
      return path;
    },
  );
  expect(settings.ca).toEqual(readable);
  expect(settings.caSources).toEqual([
    { path: '/etc/d.pem', origin: 'profile', profileName: 'dev' },
    { path: '/etc/a.pem', origin: 'AWS_CA_BUNDLE' },
    { path: '/home/me/b.pem', origin: 'settings' },
    { path: '/etc/c.pem', origin: 'settings' },
  ]);
  expect(settings.unreadableCaSources.map(({ path }) => path)).toEqual(['/etc/d.pem', '/etc/c.pem']);
});

test.each([
  [{}, false],
  [{ maxSockets: '0', proxy: '  ' }, false],
  [{ maxSockets: '-3' }, false],
  [{ maxSockets: '12 or so' }, true],
  [{ allowUnauthorizedHttpsConnections: true }, true],
  [{ proxy: 'http://proxy:80' }, true],
])('settings %j need an agent of their own: %s', (input, needed) => {
  vi.stubEnv('AWS_CA_BUNDLE', '');
  vi.stubEnv('NODE_EXTRA_CA_CERTS', '');
  expect(needsCustomHttpsAgent(resolveHttpsSettings(input))).toBe(needed);
});

test('what a service answered is no TLS failure, whatever words it uses', () => {
  const denied = Object.assign(new Error('Access denied on table ssl-certificates'), { code: 'AccessDenied' });
  expect(isTlsError(Object.assign(denied, { statusCode: 400 }))).toBe(false);
  expect(isTlsError({ message: "Hostname/IP does not match certificate's altnames" })).toBe(true);
  expect(isTlsError('certificate')).toBe(false);
});

test('TLS failures name the certificate files that could not be read', () => {
  const source = { path: '/etc/a.pem', origin: 'profile', profileName: 'dev' } as const;
  const rejected = tlsRejectedError(new Error('self-signed certificate'), {
    profile: 'dev',
    unreadableSources: [source],
  });
  expect(rejected).toMatchObject({
    code: 'AWS_TLS_ERROR',
    message:
      'AWS rejected the TLS connection for profile dev: self-signed certificate. The configured CA bundle file(s) could not be read: /etc/a.pem (ca_bundle of AWS profile dev).',
    hint: expect.stringMatching(/^Configure CA bundle: .* Allow untrusted HTTPS certificates\.$/),
  });
  const missing = Object.assign(new Error('no such file'), { code: 'ENOENT' });
  expect(caBundleUnreadableError(source, missing, { profile: 'dev' })).toMatchObject({
    code: 'AWS_TLS_ERROR',
    message:
      'The CA bundle file /etc/a.pem configured by ca_bundle of AWS profile dev could not be read (ENOENT). TLS connections to AWS cannot be verified with it.',
    cause: { code: 'CA_BUNDLE_UNREADABLE', chain: [{ code: 'ENOENT' }] },
  });
});
