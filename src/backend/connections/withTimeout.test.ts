/*
 * Pins down how waiting ends: with the promise's own result, its own error, or a timeout. The
 * second test does the same for credentials whose renewal never finishes.
 */
import { expect, test } from 'vitest';
import { type AwsKeys, ManagedCredentials } from './ManagedCredentials';
import { refreshCredentialsWithTimeout } from './refreshCredentialsWithTimeout';
import { withTimeout } from './withTimeout';

test('whoever waits gets the outcome or, when it takes too long, an error', async () => {
  const failure = new Error('no');
  expect(await withTimeout(1000, Promise.resolve('done'))).toBe('done');
  await expect(withTimeout(1000, Promise.reject(failure))).rejects.toBe(failure);
  // This promise never settles, so only the timer can end the wait.
  await expect(withTimeout(5, new Promise(() => {}))).rejects.toThrow('Promise Timed Out');
});

test('a long task does not begin with credentials that cannot be had', async () => {
  class HangingCredentials extends ManagedCredentials {
    protected load(): Promise<AwsKeys> {
      return new Promise(() => {});
    }
  }
  const keys = { accessKeyId: 'AKIA', secretAccessKey: 's' };
  await refreshCredentialsWithTimeout(undefined);
  // Keys are at hand here, so the renewal that hangs is given up after 5 ms without an error. The
  // next call has none and must fail.
  await refreshCredentialsWithTimeout(new HangingCredentials(keys), 5);
  await expect(refreshCredentialsWithTimeout(new HangingCredentials(), 10)).rejects.toThrow(
    'AWS credential refresh timed out after 0.01 seconds.',
  );
});
