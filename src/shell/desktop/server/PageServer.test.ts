/*
 * Runs a real `PageServer` over a temporary directory and speaks to it with plain HTTP and
 * WebSocket clients. The tests share that server, its port and the directory, which are made once
 * before them and removed after. They cover served files and their headers, paths that lead
 * nowhere or out of the directory, and the host, origin and token that a connection needs.
 */
import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { type IncomingMessage, request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { PageServer } from './PageServer';

const HOST = 'trial.localhost';
let directory: string;
let server: PageServer;
let port: number;

beforeAll(async () => {
  directory = await mkdtemp(join(tmpdir(), 'pages-'));
  await writeFile(join(directory, 'index.html'), 'start');
  await writeFile(join(directory, 'ä b.js'), 'script');
  // Lies beside the directory, and its path begins with the directory's whole path.
  await writeFile(`${directory}-secret`, 'secret');
  server = new PageServer({
    host: HOST,
    directory,
    contentSecurityPolicy: "default-src 'self'",
    trustedOrigins: ['http://127.0.0.1:3000'],
    title: 'Trial',
    findPage: token =>
      token === 'good' ? { connect: socket => socket.send('welcome'), askModule: () => undefined } : undefined,
    reportError: (_message, error) => {
      throw error;
    },
  });
  port = await server.start();
});
afterAll(async () => {
  server.close();
  await rm(directory, { recursive: true });
  await rm(`${directory}-secret`);
});

/** Sends the path as it stands, which a URL would clean up. */
async function get(path: string, headers: Record<string, string> = {}): Promise<IncomingMessage & { body: string }> {
  const sent = request({ port, host: '127.0.0.1', path, headers: { host: HOST, ...headers } }).end();
  const [response] = (await once(sent, 'response')) as [IncomingMessage];
  return Object.assign(response, { body: (await response.setEncoding('utf8').toArray()).join('') });
}

test('serves the interface with types that the page may rely on', async () => {
  const page = await get('/?editor=true');
  expect(page).toMatchObject({ statusCode: 200, body: 'start' });
  expect(page.headers).toMatchObject({
    'content-type': 'text/html; charset=utf-8',
    'content-security-policy': "default-src 'self'",
    'x-content-type-options': 'nosniff',
  });
  const script = await get('/%C3%A4%20b.js');
  expect(script.headers['content-type']).toBe('text/javascript; charset=utf-8');
  expect(await get('/%C3%A4%20b.js', { 'if-none-match': script.headers.etag ?? '' })).toMatchObject({
    statusCode: 304,
    body: '',
  });
});

// Each must come back as 404: an error thrown while serving would destroy the response, and `get`
// would fail instead of returning a status.
test.each(['/missing.js', '//', '/%', '/%00', '/..%2f', '/../index.html/..', '/%2e%2e/%2e%2e/etc/passwd'])(
  'has nothing at %s',
  async path => {
    expect((await get(path)).statusCode).toBe(404);
  },
);

test('stays inside the directory, also beside one with a longer name', async () => {
  const name = directory.split('/').at(-1);
  // The %2f stands for a slash. For a directory "pages-x" this asks for "../pages-x-secret", which
  // a mere comparison of how the paths begin would accept.
  expect((await get(`/..%2f${name}-secret`)).statusCode).toBe(404);
});

test('answers nobody who came by another name', async () => {
  expect((await get('/', { host: `127.0.0.1:${port}` })).statusCode).toBe(403);
});

test('connects a page with the right host, origin and token, and nobody else', async () => {
  const connect = async (token: string, origin = `http://${HOST}`, host = HOST) => {
    const socket = new WebSocket(`ws://127.0.0.1:${port}/channels?token=${token}`, { headers: { origin, host } });
    // An accepted page is greeted at once and a refused handshake gives a status; whichever comes
    // first is the result.
    const result = await Promise.race([
      once(socket, 'message').then(([data]) => String(data)),
      once(socket, 'unexpected-response').then(([, response]) => response.statusCode),
    ]);
    // Terminating a refused handshake emits an error, which would be thrown without a listener.
    socket.on('error', () => {}).terminate();
    return result;
  };
  // The three refusals each break one condition alone: origin, host, then token.
  expect(await connect('good', 'http://evil.example')).toBe(403);
  expect(await connect('good', `http://${HOST}`, 'evil.example')).toBe(403);
  expect(await connect('bad')).toBe(403);
  expect(await connect('good')).toBe('welcome');
  expect(await connect('good', 'http://127.0.0.1:3000')).toBe('welcome');
});
