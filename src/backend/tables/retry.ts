import { setTimeout as sleepFor } from 'node:timers/promises';
import { isRetryableError } from '../../shared/text/failureKind';

export class ImportCancelledError extends Error {
  override readonly name = 'ImportCancelledError';
  constructor() {
    super('Import cancelled.');
  }
}

export interface RetryOptions {
  maxAttempts?: number;
  /** The pause after the first failure; every further one is twice as long. */
  baseDelayMs?: number;
  maxDelayMs?: number;
  /** Gives numbers from 0 up to, but not including, 1: pauses vary by half, so that callers do not return together. */
  random?: () => number;
  sleep?: (milliseconds: number) => Promise<unknown>;
  shouldRetry?: (failure: unknown) => boolean;
  /** Ends a pause at once when it fires, and lets no further attempt begin: the work then fails with an `AbortError`. */
  signal?: AbortSignal | undefined;
  /** Asked before every attempt; true ends the work with an `ImportCancelledError`. */
  isCancelled?: () => boolean;
}

/** Runs the call, which is told the number of the attempt, until it succeeds or there is no use in trying again. */
export async function retryWithBackoff<T>(
  call: (attempt: number) => Promise<T>,
  {
    maxAttempts = 8,
    baseDelayMs = 200,
    maxDelayMs = 5_000,
    random = Math.random,
    signal,
    sleep = milliseconds => sleepFor(milliseconds, undefined, { signal }),
    shouldRetry = isRetryableError,
    isCancelled = () => false,
  }: RetryOptions = {},
): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    signal?.throwIfAborted();
    if (isCancelled()) throw new ImportCancelledError();
    try {
      return await call(attempt);
    } catch (failure) {
      if (attempt >= maxAttempts || !shouldRetry(failure)) throw failure;
    }
    await sleep(Math.round(Math.min(maxDelayMs, baseDelayMs * 2 ** (attempt - 1)) * (0.5 + random())));
  }
}
