/*
 * Drives browser sessions from outside through a test server: pages speak over a WebSocket, files
 * travel over HTTP, and the checks look at replies, close codes and the directories on disk.
 * `openPage` starts the server on its first use in a test and `afterEach` stops it, while the
 * temporary directory is shared by all tests here. `post` takes origin and cookie from the running
 * server, so a page has to be opened before it is used.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, afterEach, expect, test, vi } from 'vitest';
import { startTestServer, type TestPage, type TestServer } from '../../../../test/support/browserServer';

/** Here nobody else leaves files. */
const directory = mkdtempSync(join(tmpdir(), 'sessions-'));
// On POSIX systems `tmpdir()` reads this variable at each call, so the session directories land
// here. It must be set before a server starts.
vi.stubEnv('TMPDIR', directory);
const sessionDirectories = () => readdirSync(directory).filter(name => name.startsWith('sorvanta-browser-'));

let server: TestServer | undefined;
afterEach(async () => {
  await server?.stop();
  server = undefined;
});
afterAll(() => rmSync(directory, { recursive: true }));

/**
 * The options count only for the call that starts the server. A retry can therefore leave them
 * out: `server` is already set, and `??=` keeps it.
 */
async function openPage(options: Parameters<typeof startTestServer>[0] = {}): Promise<TestPage> {
  server ??= await startTestServer(options);
  const page = server.connect();
  const end = await Promise.race([page.next(({ kind }) => kind === 'ready'), page.closed]);
  // What the last page left is still being removed.
  return 'code' in end ? openPage() : page;
}

const answerTo = (id: number) => (message: object) => 'id' in message && message.id === id;
const invoke = (id: number, channel: string, payload?: unknown) => ({ kind: 'invoke', id, channel, args: [payload] });
const post = (path: string, body?: BodyInit, type = 'application/octet-stream') => {
  const { origin, cookie } = server!;
  return fetch(`${origin}/api/${path}`, {
    method: 'POST',
    headers: { origin, cookie, 'content-type': type },
    ...(body !== undefined && { body }),
  });
};

test('a second page is refused while the first goes on, and gets its turn after it', async () => {
  const first = await openPage();
  const second = server!.connect();
  expect(await second.closed).toEqual({
    code: 4409,
    reason: 'Sorvanta is already open in another tab. Close that tab and reconnect.',
  });
  // Sent after the refusal, to show that the first page's socket and backend survived it.
  first.send(invoke(1, 'ECHO', 'still here'));
  expect(await first.next(answerTo(1))).toMatchObject({ result: 'still here' });
  first.socket.close();
  await first.closed;
  await openPage();
});

test.each([
  { fault: 'sends bytes', act: (page: TestPage) => page.socket.send(Buffer.from('x')), code: 4429 },
  {
    fault: 'asks more than 64 things at once',
    // None of these is answered, so nothing leaves the ledger: 64 requests fit, and the 65th finds
    // the count full.
    act: (page: TestPage) => {
      for (let id = 1; id <= 65; id++) page.send(invoke(id, 'NEVER_ANSWERED'));
    },
    code: 4429,
  },
  {
    fault: 'has 32 MB of requests waiting',
    // Each message fits on its own. Two make a little over 24 MiB, and the third would bring the
    // sum to about 36 MiB.
    act: (page: TestPage) => {
      for (let id = 1; id <= 3; id++) page.send(invoke(id, 'NEVER_ANSWERED', 'x'.repeat(12 * 2 ** 20)));
    },
    code: 4429,
  },
  {
    fault: 'sends more than a message may hold',
    act: (page: TestPage) => page.socket.send('x'.repeat(2 ** 25)),
    code: 1006,
  },
  { fault: 'loses its backend', act: (page: TestPage) => page.send(invoke(1, 'STOP')), code: 1011 },
])('a page that $fault is disconnected, and the next one works', async ({ act, code }) => {
  const page = await openPage();
  act(page);
  const end = await page.closed;
  // Code 1009 means that a message was too big; 1006 is what a client reports when the connection
  // ended without a close frame. Either may be seen, and 1006 brings no reason to check.
  expect(end.code === code || (code === 1006 && end.code === 1009)).toBe(true);
  if (code !== 1006) expect(end.reason).toContain('Reconnect');
  // The files are removed asynchronously after the socket has closed, hence the polling.
  await expect.poll(sessionDirectories).toEqual([]);
  const next = await openPage();
  next.send(invoke(1, 'ECHO', 'back'));
  expect(await next.next(answerTo(1))).toMatchObject({ result: 'back' });
});

test('a page that reads nothing is given up before it fills the memory', async () => {
  const page = await openPage();
  let end: Awaited<typeof page.closed> | undefined;
  // A busy machine takes its time to send so much.
  for (let pause = 500; !end && pause < 8000; pause *= 2) {
    // While the page does not read, the frames pile up on the server's side. It must read again
    // afterwards, because the close frame queues behind the data already sent.
    page.socket.pause();
    page.send(invoke(1, 'FLOOD', 60));
    await wait(pause);
    page.socket.resume();
    // The wait yields `undefined`, which leaves `end` unset and starts another round with twice
    // the pause: 500, 1000, 2000, then 4000 ms.
    end = await Promise.race([page.closed, wait(pause, undefined)]);
  }
  expect(end).toEqual({
    code: 4429,
    reason: 'Browser cannot keep up. Reconnect and fetch fewer items.',
  });
});

test('an export is written to the session and downloaded from there, under the name that the user gave it', async () => {
  const page = await openPage();
  const { filePath } = await (await post(`downloads?name=${encodeURIComponent('Übersicht (1).csv')}`)).json();
  // The unknown path fails before the request id is claimed, so the export below can use 'a'
  // again.
  page.send(invoke(1, 'EXPORT_REQUEST', { requestId: 'a', path: '/etc/passwd' }));
  expect(await page.next(answerTo(1))).toMatchObject({
    error: 'The selected file is no longer available. Choose it again.',
  });
  page.send(invoke(2, 'EXPORT_REQUEST', { requestId: 'a', path: filePath }));
  const ready = await page.next(message => 'channel' in message && message.channel === 'BROWSER_DOWNLOAD_READY');
  const [{ id, name }] = (ready as unknown as { args: [{ id: string; name: string }] }).args;
  expect([filePath, name]).toEqual([`browser-file:${id}`, 'Übersicht (1).csv']);
  const { origin, cookie } = server!;
  const download = await fetch(`${origin}/api/files/${id}`, { headers: { cookie } });
  expect(await download.text()).toBe('exported');
  // Ü becomes its two UTF-8 bytes, C3 and 9C. The parentheses are escaped too, which
  // `encodeURIComponent` alone would not do.
  expect(download.headers.get('content-disposition')).toBe("attachment; filename*=UTF-8''%C3%9Cbersicht%20%281%29.csv");
});

test('a name that is too long keeps the extension, without which no export or import knows its format', async () => {
  await openPage();
  for (const place of ['files', 'downloads']) {
    // The name has 204 characters and 160 are kept: 4 for the extension and 156 for the stem.
    const { name } = await (await post(`${place}?name=${'n'.repeat(200)}.csv`, '')).json();
    expect(name).toBe(`${'n'.repeat(156)}.csv`);
  }
});

test('an upload beyond its limit is refused with a reason, and takes no room', async () => {
  await openPage({ fileLimits: { bytesPerUpload: 2 ** 20 } });
  const big = new Blob(['x'.repeat(2 ** 23)]);
  const refused = await post('files?name=big.json', big);
  expect([refused.status, await refused.json()]).toEqual([
    400,
    { error: 'Upload limit exceeded (256 MB per file, 512 MB per session)' },
  ]);
  const wrongType = await post('files', 'x', 'text/plain');
  expect([wrongType.status, await wrongType.json()]).toEqual([413, { error: 'Choose a file smaller than 256 MB' }]);
  expect(await (await post('files?name=a.json', '[]')).json()).toMatchObject({ name: 'a.json' });
  const [files = ''] = sessionDirectories();
  // One file is left, that of `a.json`: the partly written `big.json` was deleted when its upload
  // failed.
  expect(readdirSync(join(directory, files))).toHaveLength(1);
});
