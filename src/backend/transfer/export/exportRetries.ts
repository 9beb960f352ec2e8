import type { RetryOptions } from '../../tables/retry';

/** How often an export calls AWS for the same thing. Expired credentials are renewed by the table itself. */
export function exportRetries(signal: AbortSignal, options?: RetryOptions): RetryOptions {
  return {
    maxAttempts: 6,
    baseDelayMs: 250,
    maxDelayMs: 8_000,
    signal,
    ...options,
  };
}
