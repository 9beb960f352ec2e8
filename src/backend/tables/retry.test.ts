/*
 * Pins down when `retryWithBackoff` tries again, how long it pauses and which failure ends it.
 * Each test passes its own `sleep`, so no real time goes by.
 */
import { expect, test, vi } from 'vitest';
import { retryWithBackoff } from './retry';

const throttled = Object.assign(new Error('Slow down'), { code: 'ThrottlingException' });

test('pauses grow up to a limit, and the last failure ends the work', async () => {
  const pauses: number[] = [];
  const attempts: number[] = [];
  const call = async (attempt: number) => {
    attempts.push(attempt);
    throw throttled;
  };
  const sleep = async (milliseconds: number) => pauses.push(milliseconds);
  // A random number of 0.5 makes the factor 0.5 + 0.5 = 1, so the pauses are exact. The sixth
  // would be 200 * 2 ** 5 = 6400 and is cut to 5000. Eight attempts have seven pauses, as the last
  // failure is thrown at once.
  await expect(retryWithBackoff(call, { sleep, random: () => 0.5 })).rejects.toBe(throttled);
  expect(attempts).toEqual([1, 2, 3, 4, 5, 6, 7, 8]);
  expect(pauses).toEqual([200, 400, 800, 1600, 3200, 5000, 5000]);
});

test('only failures that may pass are tried again', async () => {
  const sleep = async () => {};
  const call = vi.fn().mockRejectedValueOnce(throttled).mockRejectedValueOnce({ retryable: true }).mockResolvedValue(7);
  expect(await retryWithBackoff(call, { sleep })).toBe(7);
  const denied = vi.fn().mockRejectedValue({ code: 'AccessDeniedException' });
  await expect(retryWithBackoff(denied, { sleep })).rejects.toEqual({ code: 'AccessDeniedException' });
  expect(denied).toHaveBeenCalledTimes(1);
});

test('a cancelled call does not begin again', async () => {
  let isCancelled = false;
  // The failure could be retried, so it is the flag, asked before attempt 2, that ends the work.
  const call = vi.fn(async () => {
    isCancelled = true;
    throw throttled;
  });
  const options = { isCancelled: () => isCancelled, sleep: async () => {} };
  await expect(retryWithBackoff(call, options)).rejects.toMatchObject({
    name: 'ImportCancelledError',
    message: 'Import cancelled.',
  });
  expect(call).toHaveBeenCalledTimes(1);
});
