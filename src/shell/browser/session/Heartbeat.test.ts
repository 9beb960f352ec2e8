/*
 * Plays 45 seconds of a connection on fake timers, with an emitter in place of the socket that
 * answers the first ping only.
 */
import { EventEmitter } from 'node:events';
import { afterEach, expect, test, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { Heartbeat } from './Heartbeat';

afterEach(() => vi.useRealTimers());

test('a page that went without a word is noticed, and one that answers is kept', () => {
  vi.useFakeTimers();
  const socket = Object.assign(new EventEmitter(), { ping: vi.fn(), terminate: vi.fn() });
  new Heartbeat(socket as unknown as WebSocket);
  socket.ping.mockImplementationOnce(() => socket.emit('pong'));
  vi.advanceTimersByTime(30_000);
  // At 15 s the ping is answered, so 30 s brings another ping; that one stays unanswered, and 45 s
  // terminates.
  expect([socket.ping.mock.calls.length, socket.terminate.mock.calls.length]).toEqual([2, 0]);
  vi.advanceTimersByTime(15_000);
  expect(socket.terminate).toHaveBeenCalledTimes(1);
});
