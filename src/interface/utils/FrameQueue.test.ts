/*
 * Drives `FrameQueue` with fake timers, once with frames and once without, to check order and
 * delay.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FrameQueue } from './FrameQueue';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  { window: 'a window in view', milliseconds: 20, frames: true },
  { window: 'a hidden window, which paints nothing', milliseconds: 100, frames: false },
])('what follows the first task keeps its order and runs a frame later in $window', ({ milliseconds, frames }) => {
  // This stub never calls back, so only the 100 ms timer of `afterNextFrame` can release the
  // queue.
  if (!frames) vi.stubGlobal('requestAnimationFrame', () => 0);
  const queue = new FrameQueue();
  const done: number[] = [];
  for (const task of [1, 2, 3]) queue.add(() => done.push(task));
  expect(done).toEqual([1]);
  vi.advanceTimersByTime(milliseconds);
  expect(done).toEqual([1, 2, 3]);
  // Running 2 and 3 began another wait, so 4 has to wait too.
  queue.add(() => done.push(4));
  expect(done).toEqual([1, 2, 3]);
  vi.advanceTimersByTime(milliseconds);
  expect(done).toEqual([1, 2, 3, 4]);
  vi.unstubAllGlobals();
});
