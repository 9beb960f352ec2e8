/*
 * Runs the client against a fake socket and fake timers, so replies, lost connections and
 * half-hour waits are played out at once. Before each test a new client connects through a stubbed
 * WebSocket and gets its ready frame. The tests then read what the client sent from the socket,
 * hand back replies, and watch the window events that tell the page of failures.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { decodeTransportFrame, encodeTransportFrame } from '../../../shared/protocol/transport';
import { BrowserIpcClient } from './BrowserIpcClient';

interface SentMessage {
  id: number;
  channel: string;
  args: unknown[];
}

/** The end of a connection that the page holds. */
class FakeSocket extends EventTarget {
  static readonly OPEN = 1;
  readonly readyState = FakeSocket.OPEN;
  bufferedAmount = 0;
  readonly sent: SentMessage[] = [];
  /**
   * Frames are decoded on the way in, so the tests can read the channel and arguments of what was
   * sent.
   */
  readonly send = (frame: string) => void this.sent.push(decodeTransportFrame(frame) as SentMessage);
  readonly close = (_code?: number, reason = '') =>
    void this.dispatchEvent(Object.assign(new Event('close'), { reason }));

  receive(message: object): void {
    this.dispatchEvent(new MessageEvent('message', { data: encodeTransportFrame(message) }));
  }
}

let socket: FakeSocket;
let client: BrowserIpcClient;
/**
 * The window listeners below stay for the whole run, so this one mock is reset before each test.
 */
const announced = vi.fn();
for (const name of ['connection', 'backend-error']) {
  window.addEventListener(`sorvanta:${name}`, event => announced(name, (event as CustomEvent).detail));
}

beforeEach(async () => {
  vi.useFakeTimers();
  announced.mockReset();
  socket = new FakeSocket();
  vi.stubGlobal(
    'WebSocket',
    Object.assign(
      vi.fn(function connect() {
        // A function called with new that returns an object yields that object, so the client ends
        // up holding this fake.
        return socket;
      }),
      { OPEN: 1 },
    ),
  );
  client = new BrowserIpcClient();
  const connected = client.connect();
  // connect adds its listeners before it returns its promise, so the frame is heard although
  // nothing has been awaited yet.
  socket.receive({ kind: 'ready' });
  await connected;
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a request that is never answered fails alone, and work that takes hours does not', async () => {
  const metrics = client.invoke('METRICS_REQUEST').catch(({ message }) => message);
  const conversion = client.invoke('S3_IMPORT_CONVERT_REQUEST');
  client.send('IMPORT_START');
  // One minute past the limit of 30. The metrics request has a timer, while the conversion is on
  // the list of long requests and a plain send gets none.
  await vi.advanceTimersByTimeAsync(31 * 60_000);
  expect(await metrics).toBe('An operation timed out. Check its outcome before repeating it.');
  const { id } = socket.sent.find(({ channel }) => channel === 'S3_IMPORT_CONVERT_REQUEST')!;
  socket.receive({ kind: 'reply', id, result: { written: 5 } });
  expect(await conversion).toEqual({ written: 5 });
  expect(announced).not.toHaveBeenCalled();
});

test('a lost connection fails what waits, and says why once', async () => {
  const waiting = client.invoke('METRICS_REQUEST').catch(({ message }) => message);
  socket.close(1001, 'Sorvanta session ended');
  expect(await waiting).toBe('Sorvanta session ended');
  // The fake still reports itself as open, so the refusal comes from the client's own flag.
  await expect(client.invoke('METRICS_REQUEST')).rejects.toThrow('Sorvanta is disconnected.');
  expect(announced.mock.calls).toEqual([['connection', 'Sorvanta session ended']]);
});

test('the 65th request at a time is refused before it is sent, and the page hears of it', async () => {
  for (let count = 0; count < 65; count++) client.send('RECENT_WRITES_REQUEST');
  await vi.advanceTimersByTimeAsync(0);
  expect(socket.sent).toHaveLength(64);
  const message = 'Too many operations are running. Wait for an operation to finish.';
  expect(announced.mock.calls).toEqual([['backend-error', message]]);
});

test('changes that are more than a message holds are saved part by part', async () => {
  const writes = Array.from({ length: 5 }, (_, id) => ({ id: String(id), text: 'x'.repeat(7 * 2 ** 20) }));
  client.send('ITEM_OPERATION_REQUESTS', writes);
  const sizes: number[] = [];
  for (let part = 0; part < 3; part++) {
    await vi.advanceTimersByTimeAsync(0);
    expect(socket.sent).toHaveLength(part + 1);
    const { id, args } = socket.sent[part]!;
    sizes.push((args[0] as unknown[]).length);
    socket.receive({ kind: 'reply', id });
  }
  // Five writes are too large together and split into 3 and 2. The 3 are still too large and split
  // into 2 and 1, which gives parts of 2, 1 and 2.
  expect(sizes).toEqual([2, 1, 2]);
  expect(announced).not.toHaveBeenCalled();
});

test('commands stay in the page, and links that are none of the web are refused', () => {
  const listener = vi.fn();
  client.on('UI/NEW_TAB', listener);
  client.send('UI', 'UI/NEW_TAB');
  expect(listener).toHaveBeenCalledWith({}, undefined);
  expect(() => client.send('BROWSER', 'data:text/plain,x')).toThrow('not supported in browser mode');
  expect(socket.sent).toEqual([]);
});
