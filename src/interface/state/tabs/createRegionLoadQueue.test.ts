/*
 * Drives the queue with fake timers and a sender that only records regions, so order, limit and
 * timeout show in one run.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createRegionLoadQueue } from './createRegionLoadQueue';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('regions load in order, a few at a time, and one without an answer gives up its place', () => {
  const asked: string[] = [];
  // Throwing here shows that a region gives up its place even when the callback fails.
  const timedOut = vi.fn(() => {
    throw new Error('The owner failed');
  });
  const sender = { send: (_channel: string, { region }: { region: string }) => void asked.push(region) };
  const queue = createRegionLoadQueue(sender, 'dev', { concurrency: 2, timeoutMs: 100, onTimeout: timedOut });

  queue.enqueue(['a', 'b', 'c', 'd', 'a', 'c']);
  queue.enqueue(['b', 'd']);
  expect(asked).toEqual(['a', 'b']);
  // a and b load while c and d wait; the repeated names add nothing.
  expect(queue.pending).toBe(4);
  // c still waits and has no timer, so settling it changes nothing.
  queue.settle('c');
  queue.settle('a');
  expect(asked).toEqual(['a', 'b', 'c']);
  expect(queue.inFlight).toEqual(['b', 'c']);

  expect(() => vi.advanceTimersByTime(100)).toThrow('The owner failed');
  expect(timedOut).toHaveBeenCalledWith('b');
  expect(asked).toEqual(['a', 'b', 'c', 'd']);

  queue.dispose();
  queue.enqueue(['e']);
  // d was still loading, so dispose had to clear its timer.
  expect(vi.getTimerCount()).toBe(0);
  expect(asked).toHaveLength(4);
});
