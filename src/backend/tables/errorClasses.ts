import { toDataRequestError } from './dataRequestError';

const THROTTLING_CODES: ReadonlySet<unknown> = new Set([
  'ProvisionedThroughputExceededException',
  'RequestLimitExceeded',
  'Throttling',
  'ThrottlingException',
]);

const TRANSIENT_CODES: ReadonlySet<unknown> = new Set([
  'NetworkingError',
  'TimeoutError',
  'RequestTimeout',
  'RequestTimeoutException',
  'InternalServerError',
  'InternalServerErrorException',
  'ServiceUnavailable',
]);

/** Whether the service refused a request for its rate, so that it surely changed nothing. */
export function isThrottlingError(failure: unknown): boolean {
  const { name, code = name } = toDataRequestError(failure);
  return THROTTLING_CODES.has(code);
}

/** Whether a request failed in a way that leaves open whether it was carried out. */
export function isTransientError(failure: unknown): boolean {
  if (isThrottlingError(failure)) return false;
  const { name, code = name, retryable, statusCode = 0 } = toDataRequestError(failure);
  return retryable === true || statusCode >= 500 || TRANSIENT_CODES.has(code);
}
