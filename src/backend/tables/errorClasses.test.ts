/*
 * Checks which failures count as throttling, which as transient and which as neither.
 */
import { expect, test } from 'vitest';
import { isThrottlingError, isTransientError } from './errorClasses';

// Throttling wins over a 503 and a `retryable` mark, and a code wins over a name, so a
// `TimeoutError` with the code `AccessDenied` is neither. A bare text is not taken for a code.
test.each([
  {
    failure: { code: 'ThrottlingException', retryable: true, statusCode: 503 },
    isThrottling: true,
    isTransient: false,
  },
  { failure: { statusCode: 503 }, isThrottling: false, isTransient: true },
  { failure: { name: 'TimeoutError' }, isThrottling: false, isTransient: true },
  { failure: { name: 'TimeoutError', code: 'AccessDenied' }, isThrottling: false, isTransient: false },
  { failure: 'ThrottlingException', isThrottling: false, isTransient: false },
])('$failure is throttling: $isThrottling, transient: $isTransient', ({ failure, isThrottling, isTransient }) => {
  expect([isThrottlingError(failure), isTransientError(failure)]).toEqual([isThrottling, isTransient]);
});
