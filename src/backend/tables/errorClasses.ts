import type { AwsFailure } from '../connections/clients/awsFailure';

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
  const { code, name } = fieldsOf(failure);
  return THROTTLING_CODES.has(code ?? name);
}

/** Whether a request failed in a way that leaves open whether it was carried out. */
export function isTransientError(failure: unknown): boolean {
  if (isThrottlingError(failure)) return false;
  const { code, name, retryable, statusCode = 0 } = fieldsOf(failure);
  return retryable === true || statusCode >= 500 || TRANSIENT_CODES.has(code ?? name);
}

function fieldsOf(failure: unknown): Partial<AwsFailure> {
  return typeof failure === 'object' && failure !== null ? failure : {};
}
