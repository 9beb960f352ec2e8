/*
 * Pins how failures of many shapes are classified: first the kind that reaches the user, then
 * whether a request was throttled, has an unclear outcome or may be repeated. The rows matter most
 * where two signs disagree, because they fix which one wins.
 */
import { expect, test } from 'vitest';
import { failureKindOf, isRetryableError, isThrottlingError, isTransientError } from './failureKind';

/**
 * Both ARNs hold "login", and the first also "SSO", which would read as signed out if
 * `withoutChosenNames` did not remove them before the text is tested.
 */
const denied =
  'User: arn:aws:sts::1:assumed-role/AWSReservedSSO_Login/me is not authorized to perform: dynamodb:Scan on resource: arn:aws:dynamodb:eu-west-1:1:table/login-events';

// A known `kind` beats the code. The disabled region has a known code that means `unknown`, so the
// search ends before its cause could say signed-out. A numeric `statusCode` likewise keeps the
// message from being read.
test.each([
  ['says it itself', { kind: 'denied', code: 'ExpiredToken' }, 'denied'],
  ['has a name', { name: 'ExpiredTokenException' }, 'signed-out'],
  ['was caused by another', new Error('Failed', { cause: { code: 'ECONNREFUSED' } }), 'unreachable'],
  ['is that of a profile', { kind: 'SorvantaProfileLoadError', code: 'AWS_MFA_REQUIRED' }, 'signed-out'],
  [
    'is that of a region that the account does not use',
    { kind: 'SorvantaProfileLoadError', code: 'AWS_REGION_DISABLED', cause: { code: 'InvalidClientTokenId' } },
    'other',
  ],
  ['has a kind of its own subject', { kind: 'access-denied', code: 'UnrecognizedClientException' }, 'signed-out'],
  ['only has a text', new Error('Please run "aws sso login"'), 'signed-out'],
  ['names a role and a table about signing in', { message: denied }, 'other'],
  ['names a table', new Error('Table "sso-login-required" did not become ACTIVE.'), 'other'],
  ['was answered', { code: 'ValidationException', statusCode: 400, message: 'The session token is invalid' }, 'other'],
  ['is nothing', undefined, 'other'],
])('the meaning of a failure that %s', (_what, failure, kind) => {
  expect(failureKindOf(failure)).toBe(kind);
});

// Throttling is ruled out before `retryable` and 503 could make it transient. `code` is read
// before `name`, so AccessDenied hides TimeoutError.
test.each([
  [{ code: 'ThrottlingException', retryable: true, statusCode: 503 }, ['throttling', 'retryable']],
  [{ statusCode: 503 }, ['transient', 'retryable']],
  [{ name: 'TimeoutError' }, ['transient', 'retryable']],
  [{ code: 'LimitExceededException', statusCode: 400 }, ['retryable']],
  [{ name: 'TimeoutError', code: 'AccessDenied' }, []],
  ['ThrottlingException', []],
])('%j is %j', (failure, expected) => {
  const answers = {
    throttling: isThrottlingError(failure),
    transient: isTransientError(failure),
    retryable: isRetryableError(failure),
  };
  expect(Object.entries(answers).flatMap(([name, isSo]) => (isSo ? name : []))).toEqual(expected);
});
