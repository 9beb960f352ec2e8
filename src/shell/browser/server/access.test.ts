/*
 * Sends requests and socket upgrades to a running test server and checks the status each sender
 * gets. The tables start from what a signed-in page would send and change single headers, so that
 * a case shows which proof is missing. All cases share one server, started before the first and
 * stopped after the last. No page ever connects, which is why uploading ends in 409.
 */
import { request } from 'node:http';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestServer, type TestServer } from '../../../../test/support/browserServer';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());

interface Attempt {
  by: string;
  call: string;
  /** In place of what a page of the program sends; nothing leaves the header out. */
  headers?: Record<string, string | undefined>;
  status: number;
}

const octets = { 'content-type': 'application/octet-stream' };
/**
 * Signing in happens before there is a cookie, so the link is tried without one.
 */
const link = { authorization: 'Bearer TOKEN', cookie: undefined };

/** The cookie and the token stand for the real ones. */
test.each<Attempt>([
  { by: 'the page itself', call: 'GET /', headers: { cookie: undefined, origin: undefined }, status: 200 },
  { by: 'a page under another name of this computer', call: 'GET /', headers: { host: 'localhost:PORT' }, status: 403 },
  { by: 'a page whose name was pointed here', call: 'GET /api/session', headers: { host: 'evil.test' }, status: 403 },
  { by: "another site's page", call: 'GET /', headers: { origin: 'https://evil.test' }, status: 403 },
  { by: "another site's page", call: 'POST /api/downloads', headers: { origin: 'https://evil.test' }, status: 403 },
  { by: 'a sandboxed frame', call: 'POST /api/session', headers: { ...link, origin: 'null' }, status: 403 },
  { by: 'another program on another port', call: 'GET /', headers: { origin: 'http://127.0.0.1:1' }, status: 403 },
  { by: 'whoever has the link', call: 'POST /api/session', headers: link, status: 200 },
  { by: 'whoever has the link, twice', call: 'POST /api/session', headers: link, status: 200 },
  { by: 'a program with the link', call: 'POST /api/session', headers: { ...link, origin: undefined }, status: 401 },
  { by: 'a guess', call: 'POST /api/session', headers: { authorization: `Bearer ${'0'.repeat(64)}` }, status: 401 },
  { by: 'the cookie in place of the link', call: 'POST /api/session', status: 401 },
  { by: 'nobody known', call: 'GET /api/session', headers: { cookie: undefined }, status: 401 },
  { by: 'half a cookie', call: 'GET /api/session', headers: { cookie: 'HALF' }, status: 401 },
  {
    by: 'another cookie before the right one',
    call: 'GET /api/session',
    headers: { cookie: 'a=b; COOKIE' },
    status: 200,
  },
  { by: 'a program with the cookie', call: 'POST /api/files', headers: { origin: undefined, ...octets }, status: 403 },
  { by: 'a page without a connection', call: 'POST /api/files', headers: octets, status: 409 },
  { by: 'a path that leads out', call: 'GET /..%2fpackage.json', status: 404 },
  { by: 'a path that leads out', call: 'GET //etc/passwd', status: 404 },
  { by: 'half a character', call: 'GET /%E0%A4%A', status: 404 },
  { by: 'a writer', call: 'DELETE /index.html', status: 405 },
])('$by gets $status for $call', async ({ call, headers = {}, status }) => {
  const { port, origin, cookie, launchUrl } = server;
  const [method, path] = call.split(' ');
  // The table is built before the server runs, so it holds placeholders that are filled in here.
  // The token is what follows the only "=" in the launch address. HALF loses its last eight
  // characters, so the name still matches while the value is too short.
  const real = (text: string) =>
    text
      .replace('PORT', String(port))
      .replace('TOKEN', launchUrl.split('=')[1]!)
      .replace('COOKIE', cookie)
      .replace('HALF', cookie.slice(0, -8));
  // Later headers win over the defaults. An `undefined` one has to be dropped here, because Node
  // refuses it as a header value.
  const sent = Object.entries({ origin, cookie, ...headers }).flatMap(([name, value]) =>
    value === undefined ? [] : [[name, real(value)] as const],
  );
  const answer = await new Promise<number | undefined>((resolve, reject) => {
    // The path goes out as written, which the cases with `..%2f` and two slashes depend on.
    request({ port, host: '127.0.0.1', method, path, headers: Object.fromEntries(sent) }, response => {
      // The body is of no interest, but left unread it would keep the response from ending.
      response.resume();
      resolve(response.statusCode);
    })
      .on('error', reject)
      .end();
  });
  expect(answer).toBe(status);
});

// Functions, because `server` is still unset while this table is built.
test.each([
  { fault: 'no cookie', headers: () => ({ origin: server.origin }) },
  { fault: 'no origin', headers: () => ({ cookie: server.cookie }) },
  { fault: "another site's origin", headers: () => ({ cookie: server.cookie, origin: 'https://evil.test' }) },
  { fault: 'another host', headers: () => ({ cookie: server.cookie, origin: server.origin, host: 'localhost' }) },
])('a socket with $fault is refused', async ({ headers }) => {
  const { socket } = server.connect(headers());
  const status = await new Promise(resolve => {
    socket.on('unexpected-response', (_request, response) => resolve(response.statusCode));
    // If the socket is accepted after all, the test fails on the comparison instead of waiting
    // until it times out.
    socket.on('open', () => resolve('open'));
  });
  // Sockets get the same 403 for each fault, whereas a plain request without the cookie gets 401.
  expect(status).toBe(403);
  // Once someone listens for the unexpected response, ws leaves ending that request to them.
  socket.terminate();
});
