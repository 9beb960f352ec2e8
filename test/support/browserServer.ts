/*
 * Starts the browser server on a free port, with a small worker and a one-line page in a temporary
 * folder, and lets tests connect to it as a page would. The start trades the token of the launch
 * link for a session cookie, which connections then send by default. A page keeps what it
 * receives, so a test may ask for a message before or after it has come. Tests end with `stop`,
 * which removes the folder as well.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { WebSocket } from 'ws';
import { decodeTransportFrame, encodeTransportFrame, type TransportMessage } from '../../src/shared/protocol/transport';
import {
  type BrowserServer,
  type BrowserServerOptions,
  startBrowserServer,
} from '../../src/shell/browser/server/startBrowserServer';

/** A worker that does what the name of the channel says, in place of a whole backend. */
const WORKER = `
import { writeFileSync } from 'node:fs';
import { parentPort, workerData } from 'node:worker_threads';
const post = (...entries) => parentPort.postMessage(JSON.stringify([1, ['o', entries]]));
const reply = (id, result = null) => post(['kind', 'reply'], ['id', id], ['result', result]);
const event = (channel, payload) => post(['kind', 'event'], ['channel', channel], ['args', ['a', [payload]]]);
parentPort.on('message', message => {
  if (message.end) process.exit();
  if (typeof message !== 'string') return;
  const { id, channel, args } = Object.fromEntries(JSON.parse(message)[1][1]);
  const payload = args[1][0];
  const { requestId, path } = payload?.[0] === 'o' ? Object.fromEntries(payload[1]) : {};
  if (channel === 'ECHO') reply(id, payload);
  if (channel === 'STOP') process.exit();
  if (channel === 'FLOOD') for (let count = 0; count < payload; count++) event('FLOOD', 'x'.repeat(2 ** 20));
  if (channel === 'EXPORT_REQUEST') {
    reply(id);
    writeFileSync(path, 'exported');
    event('EXPORT_RESULT', ['o', [['requestId', requestId], ['finish', true]]]);
  }
});
Atomics.wait(workerData.gate, 0, 0);
parentPort.postMessage({ ready: true });
`;

export interface TestServer extends BrowserServer {
  /** The cookie that a browser has once it has opened the private link. */
  cookie: string;
  /**
   * Headers given here replace the default origin and cookie altogether, so a test that wants one
   * of them must pass it itself.
   */
  connect(headers?: Record<string, string>): TestPage;
  stop(): Promise<void>;
}

/** What a page does with its socket. */
export interface TestPage {
  readonly socket: WebSocket;
  /**
   * Throws while the socket is still connecting, so wait for its `open` event first.
   */
  send(message: object): void;
  /** The next message that fits, among those that came since the page connected. */
  next(fits: (message: TransportMessage) => boolean): Promise<TransportMessage>;
  readonly closed: Promise<{ code: number; reason: string }>;
}

export async function startTestServer(options: Partial<BrowserServerOptions> = {}): Promise<TestServer> {
  const directory = await mkdtemp(join(tmpdir(), 'browser-server-'));
  const workerFile = join(directory, 'worker.mjs');
  await writeFile(workerFile, WORKER);
  await writeFile(join(directory, 'index.html'), '<title>Sorvanta</title>');
  const server = await startBrowserServer({
    rendererDirectory: directory,
    workerFile,
    port: 0,
    version: '1.2.3',
    pagePolicy: () => "default-src 'none'",
    policiesOfFiles: {},
    ...options,
  });
  const { origin, launchUrl } = server;
  const token = launchUrl.split('=')[1];
  const answer = await fetch(`${origin}/api/session`, {
    method: 'POST',
    headers: { origin, authorization: `Bearer ${token}` },
  });
  // Keeps the name and value without the attributes: `a=b; Path=/` becomes `a=b`. An answer
  // without the header leaves an empty cookie.
  const [cookie = ''] = (answer.headers.get('set-cookie') ?? '').split(';');
  return Object.assign(server, {
    cookie,
    connect: (headers = { origin, cookie }) => openPage(`${origin.replace('http', 'ws')}/api/socket`, headers),
    stop: async () => {
      await server.close();
      await rm(directory, { recursive: true });
    },
  });
}

function openPage(address: string, headers: Record<string, string>): TestPage {
  const socket = new WebSocket(address, { headers });
  const messages: TransportMessage[] = [];
  const waiting = new Set<() => void>();
  socket.on('message', data => {
    messages.push(decodeTransportFrame(String(data)) as TransportMessage);
    for (const look of waiting) look();
  });
  // A refused connection makes `ws` emit an error, which would be thrown if nobody listened.
  // `closed` still resolves then.
  socket.on('error', () => {});
  return {
    socket,
    send: message => socket.send(encodeTransportFrame(message)),
    // Messages are not used up: asking twice with the same condition gives the same message. If
    // none fits, the promise stays pending without a time limit.
    next: fits =>
      new Promise(resolve => {
        const look = () => {
          const found = messages.find(fits);
          if (!found) return;
          waiting.delete(look);
          resolve(found);
        };
        // Joins the set before the first look, so that a match among the earlier messages can take
        // it out again.
        waiting.add(look);
        look();
      }),
    closed: new Promise(resolve => socket.on('close', (code, reason) => resolve({ code, reason: String(reason) }))),
  };
}
