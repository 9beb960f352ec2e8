/*
 * Covers the way from a click to a running server: first the controller with mocks, then the
 * choice of port with real servers on this computer. The port test runs in steps that build on
 * each other through one shared store.
 */
import { createServer } from 'node:net';
import { expect, test, vi } from 'vitest';
import { createOpenInBrowserController } from './createOpenInBrowserController';
import { launchBrowserServer } from './launchBrowserServer';

test('quick clicks open one page of one server, and a failed start is tried again', async () => {
  const server = { launchUrl: 'http://127.0.0.1:1/#connect=1', close: vi.fn(async () => {}) };
  const start = vi.fn(async () => server);
  start.mockRejectedValueOnce(new Error('No room'));
  const openExternal = vi.fn(async (_address: string) => {});
  const { open, close } = createOpenInBrowserController({ start, openExternal });
  await expect(open()).rejects.toThrow('No room');
  await Promise.all([open(), open()]);
  await open();
  // Two starts, the failed one and its repeat. Two pages, since the pair of simultaneous calls
  // shares one and the later call opens the other.
  expect([start.mock.calls.length, openExternal.mock.calls]).toEqual([2, [[server.launchUrl], [server.launchUrl]]]);

  // The server is already there, but `open` still waits a moment for its promise. `close` sets its
  // flag in that time, so the count of pages stays at two.
  const waiting = open();
  await close();
  await waiting;
  expect([openExternal.mock.calls.length, server.close.mock.calls.length]).toEqual([2, 1]);
  await expect(open()).rejects.toThrow('Sorvanta is closing.');
});

test('the page comes back to its port, and has one other while another program has taken that', async () => {
  const options = {
    rendererDirectory: 'src/interface',
    workerFile: './package.json',
    version: '1',
    pagePolicy: () => '',
    policiesOfFiles: {},
  };
  const stored = new Map<string, unknown>();
  const settings = {
    getItem: async (key: string) => stored.get(key),
    setItem: async (key: string, value: unknown) => void stored.set(key, value),
  };
  const launch = async () => {
    const server = await launchBrowserServer(options, settings);
    // Closing frees the port again, so the next launch can take it.
    await server.close();
    return server.port;
  };
  // Port 0 lets the system pick a free one, which this server then occupies.
  const other = createServer().listen(0, '127.0.0.1');
  await new Promise(resolve => other.once('listening', resolve));
  const { port: usual } = other.address() as { port: number };
  stored.set('browserPort', usual);
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const spare = await launch();
  expect(spare).not.toBe(usual);
  expect(await launch()).toBe(spare);
  expect(warn).toHaveBeenCalledWith(expect.stringContaining(`Another program uses port ${usual}.`));
  // The usual port was kept in the store beside the spare one, so it is taken again once free.
  await new Promise(resolve => other.close(resolve));
  expect(await launch()).toBe(usual);
});
