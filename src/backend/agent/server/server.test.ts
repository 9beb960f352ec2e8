/*
 * Tests the HTTP endpoint, the stored settings and the manager, each with its own small setup. The
 * endpoint and the manager open real sockets on the loopback address, while settings live in a
 * variable instead of a file. The manager is mostly driven through `handleMcpServerRequest`, so
 * its tests cover the replies to the settings page as well.
 */
import { createServer, request as sendRequest } from 'node:http';
import type { AddressInfo } from 'node:net';
import { McpServer } from '@modelcontextprotocol/sdk/server/mcp.js';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import { handleMcpServerRequest } from './handleMcpServerRequest';
import { McpHttpServer } from './McpHttpServer';
import { McpServerManager } from './McpServerManager';
import { McpSettingsRecord, type SecretBox } from './McpSettingsRecord';

/**
 * Has 17 characters; the record replaces a token of fewer than 16 on reading.
 */
const token = 'a token of a test';

/** Turns texts around, so that nobody can read them. */
const turn = (text: string) => [...text].reverse().join('');
const secrets: SecretBox = {
  isAvailable: async () => true,
  encrypt: async text => turn(text),
  decrypt: async text => {
    // Stands for a text that can no longer be decrypted, which the record answers with a new
    // token.
    if (text === 'broken') throw new Error('No');
    return turn(text);
  },
};

describe('the endpoint', () => {
  let server: McpHttpServer;

  beforeEach(async () => {
    // Makes a new server at each call, since the endpoint connects and closes one per request.
    const createMcpServer = () => new McpServer({ name: 'test', version: '1' });
    // Port 0 avoids clashes with ports in use; `post` asks the server for the real number.
    server = await McpHttpServer.start({ port: 0, token, createMcpServer });
  });
  afterEach(() => server.close());

  // The opening message of the protocol, so it needs no earlier exchange.
  const initialize = {
    jsonrpc: '2.0',
    id: 1,
    method: 'initialize',
    params: { protocolVersion: '2025-06-18', capabilities: {}, clientInfo: { name: 'test', version: '1' } },
  };

  interface Sent {
    method?: string;
    path?: string;
    headers?: Record<string, string>;
    body?: string;
  }

  // Sends a valid request by default, so each case names only what it changes. The given headers
  // are spread last and can replace the token.
  function post({
    method = 'POST',
    path = '/mcp',
    headers,
    body = JSON.stringify(initialize),
  }: Sent): Promise<[number, string]> {
    // The transport wants clients to accept both types, even though it is set to answer with plain
    // JSON.
    const accept = { accept: 'application/json, text/event-stream', 'content-type': 'application/json' };
    const options = { port: server.port, host: '127.0.0.1', path, method };
    return new Promise((resolve, reject) => {
      const request = sendRequest(
        { ...options, headers: { ...accept, authorization: `Bearer ${token}`, ...headers } },
        response => {
          let text = '';
          response.on('data', chunk => {
            text += chunk;
          });
          response.on('end', () => resolve([response.statusCode ?? 0, text]));
        },
      );
      request.on('error', reject).end(body);
    });
  }

  // Some cases break two rules to pin the order of the checks. The renamed address also lacks the
  // token but gets 403, so the host is checked first. The unknown caller asks for a wrong path but
  // gets 401, so it does not learn which paths exist. The guess differs from the token in one
  // letter and keeps its length.
  test.each([
    { who: 'a client', status: 200, answer: 'serverInfo' },
    { who: 'another spelling', headers: { host: 'LOCALHOST:1', authorization: `bearer   ${token}  ` }, status: 200 },
    { who: 'the other loopback name', headers: { host: '[::1]:1' }, status: 200 },
    { who: 'a page of this computer', headers: { origin: 'http://localhost:6274' }, status: 200 },
    { who: 'an installed program', headers: { origin: 'app://tool' }, status: 200 },
    { who: 'a renamed address', headers: { host: 'evil.test', authorization: '' }, status: 403, answer: 'loopback' },
    { who: 'a website', headers: { origin: 'https://evil.test' }, status: 403 },
    { who: 'a page in a frame', headers: { origin: 'null' }, status: 403 },
    { who: 'nobody known', headers: { authorization: '' }, path: '/other', status: 401, answer: 'Unauthorized' },
    { who: 'a guess', headers: { authorization: `Bearer ${token.replace('t', 'x')}` }, status: 401 },
    { who: 'a lost client', path: '/other', status: 404, answer: 'The MCP endpoint is /mcp' },
    { who: 'a broken client', body: '{', status: 400, answer: '-32700' },
    { who: 'a silent client', body: '', status: 400 },
    { who: 'a client that waits for events', method: 'GET', body: '', status: 405 },
  ])('answers $who with $status', async ({ status, answer = '', ...sent }) => {
    expect(await post(sent)).toEqual([status, expect.stringContaining(answer)]);
  });

  test('reads no more than it must', async () => {
    // Leaves room for the two characters of `{}`, so the whole body has the given length.
    const blanks = (length: number) => ' '.repeat(length - 2);
    // Exactly 8388608 bytes are still read. `{}` is valid JSON but no protocol message, hence a
    // 400 that does not speak of the size.
    expect(await post({ body: `{}${blanks(8_388_608)}` })).toEqual([400, expect.not.stringContaining('exceeds')]);
    // One byte more passes the limit, and the body is not parsed.
    expect(await post({ body: `{}${blanks(8_388_609)}` })).toEqual([
      413,
      '{"error":"Request body exceeds 8388608 bytes"}',
    ]);
  });
});

describe('the stored settings', () => {
  // The store holds a single value, whatever the key, and `value` shows what the record left
  // there.
  const open = (stored: unknown, box: SecretBox | undefined = secrets) => {
    const store = {
      value: stored,
      getItem: async () => store.value,
      setItem: vi.fn(async (_key: string, value: unknown) => {
        store.value = value;
      }),
    };
    return { store, record: new McpSettingsRecord(store, box) };
  };
  const sound = { enabled: true, port: 2_000, allowWrites: true };

  test('a token that an earlier version left in the open is encrypted', async () => {
    const { store, record } = open({ ...sound, token });
    // A plain token counts as unsound, so this read also writes the settings back, encrypted.
    expect(await record.read()).toEqual({ ...sound, token });
    expect(store.value).toEqual({ ...sound, encryptedToken: turn(token) });
    await record.read();
    // The second read finds the encrypted token sound and writes nothing, so the count stays at
    // one.
    expect(store.setItem).toHaveBeenCalledTimes(1);
  });

  // In the odd members, 1 and 'yes' are not `true`, 80 is no permitted port and 'abc' is too short
  // for a token, so each falls back by itself.
  test.each([
    { what: 'nothing', stored: undefined },
    { what: 'no record', stored: 'x' },
    { what: 'odd members', stored: { enabled: 1, port: 80, allowWrites: 'yes', token: 'abc' } },
    { what: 'a token that cannot be read', stored: { port: 41_961, encryptedToken: 'broken' } },
  ])('$what becomes settings with a new token', async ({ stored }) => {
    const { store, record } = open(stored);
    const settings = await record.read();
    const safe = { enabled: false, port: 41_961, allowWrites: false };
    // 32 random bytes are 256 bits; at 6 bits a character that makes 43 characters without
    // padding.
    expect(settings).toEqual({ ...safe, token: expect.stringMatching(/^[\w-]{43}$/) });
    expect(store.value).toEqual({ ...safe, encryptedToken: turn(settings.token) });
  });

  test('where nothing can be encrypted the token is not stored', async () => {
    const { store, record } = open({ ...sound, token }, { ...secrets, isAvailable: async () => false });
    await record.read();
    // Neither form of the token is left, so the next read would make another one.
    expect(store.value).toEqual(sound);
  });
});

describe('the manager', () => {
  // Lives outside the manager, so a second manager finds what the first one stored, as after a
  // restart.
  let stored: unknown;
  let isDiskFull: boolean;
  let manager: McpServerManager;
  const emit = vi.fn();

  beforeEach(() => {
    emit.mockClear();
    isDiskFull = false;
    // Sound as it stands, so loading it writes nothing and also works with a full disk.
    stored = { enabled: false, port: 42_971, allowWrites: false, encryptedToken: turn(token) };
    manager = openManager();
  });
  // Frees the port, which the next test may use again.
  afterEach(() => manager.dispose());

  function openManager(): McpServerManager {
    const store = {
      getItem: async () => stored,
      setItem: async (_key: string, value: unknown) => {
        if (isDiskFull) throw new Error('The disk is full');
        stored = value;
      },
    };
    const source = { listProfiles: () => [], getTable: () => undefined };
    return new McpServerManager({ record: new McpSettingsRecord(store, secrets), source, emit });
  }
  const ask = (request: object) => handleMcpServerRequest(manager)({} as MessageEvent, request as never);
  // A request without a token gets 401 from a listening server; a refused connection rejects and
  // counts as closed.
  const isOpen = (port: number) =>
    fetch(`http://127.0.0.1:${port}/mcp`).then(
      ({ status }) => status === 401,
      () => false,
    );

  test('a server that ran is there again after a restart, and moves with its port', async () => {
    const { status } = await ask({ action: 'start' });
    expect(status).toMatchObject({ state: 'running', enabled: true, url: 'http://127.0.0.1:42971/mcp', token });
    const allowed = await ask({ action: 'update', settings: { allowWrites: true } });
    // The same `startedAt` as before shows that a change of `allowWrites` does not restart the
    // server.
    expect(allowed.status).toEqual({ ...status, allowWrites: true });
    expect(emit).toHaveBeenLastCalledWith('MCP_SERVER_STATUS', allowed.status);
    // Disposing closes the server but leaves `enabled` stored as true, so `init` of the next
    // manager starts it again.
    await manager.dispose();
    expect(await isOpen(42_971)).toBe(false);

    manager = openManager();
    expect(await manager.init()).toMatchObject({ state: 'running', allowWrites: true });
    await ask({ action: 'update', settings: { port: 42_972 } });
    expect([await isOpen(42_971), await isOpen(42_972)]).toEqual([false, true]);
    expect((await ask({ action: 'regenerate-token' })).status.token).not.toBe(token);

    // With nothing stored, `reload` falls back to the defaults, where the server is off.
    stored = undefined;
    expect(await manager.reload()).toMatchObject({ state: 'stopped', enabled: false, allowWrites: false });
    expect(await isOpen(42_972)).toBe(false);
  });

  test('a taken port is said, and left when the server is switched off', async () => {
    const other = createServer().listen(0, '127.0.0.1');
    await expect.poll(() => other.listening).toBe(true);
    const { port } = other.address() as AddressInfo;
    // On a stopped server a new port is only stored, so the clash does not show yet.
    expect((await ask({ action: 'update', settings: { port } })).status).toMatchObject({ state: 'stopped', port });
    const error = expect.stringMatching(`^Port ${port} is already in use on 127.0.0.1. Pick another port`);
    // The failed start leaves `enabled` true: the wish is stored, and the state tells that it was
    // not met.
    expect((await ask({ action: 'start' })).status).toMatchObject({ state: 'error', enabled: true, error });
    const { status } = await ask({ action: 'stop' });
    expect(status).toMatchObject({ state: 'stopped', enabled: false });
    // Stopping clears the last error even though no server was running.
    expect(status).not.toHaveProperty('error');
    other.close();
  });

  test('a request that makes no sense changes nothing', async () => {
    const { status } = await ask({ action: 'status' });
    const unknown = { action: 'restart', status, error: 'Unknown MCP server action "restart".' };
    expect(await ask({ action: 'restart' })).toEqual(unknown);
    const error = 'The port must be a whole number between 1024 and 65535.';
    // The status equals the one before, because the port is refused before any setting changes.
    expect(await ask({ action: 'update', settings: { port: 80 } })).toEqual({ action: 'update', status, error });
  });

  test('with a full disk nothing more is allowed, but everything can be forbidden', async () => {
    await ask({ action: 'start' });
    isDiskFull = true;
    const refused = await ask({ action: 'update', settings: { allowWrites: true } });
    // The permission waits for the write, which fails, so it stays off while the server runs on.
    expect(refused).toMatchObject({ error: 'The disk is full', status: { allowWrites: false, state: 'running' } });
    isDiskFull = false;
    await ask({ action: 'update', settings: { allowWrites: true } });
    isDiskFull = true;
    const forbidden = await ask({ action: 'update', settings: { allowWrites: false } });
    // The write fails here too, but a withdrawal counts before it is stored.
    expect(forbidden).toMatchObject({ error: 'The disk is full', status: { allowWrites: false } });
    // The server is closed before the write is tried, so the error comes together with a stopped
    // state.
    expect(await ask({ action: 'stop' })).toMatchObject({ error: 'The disk is full', status: { state: 'stopped' } });
    expect(await isOpen(42_971)).toBe(false);
  });
});
