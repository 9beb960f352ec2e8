/*
 * Checks how a thrown value becomes a profile load record: which code it gets, what the record
 * tells the user, and what must stay out of it. Two tables feed errors through toProfileLoadError
 * with the shared dev context, overriding only what a row needs. The later tests look at whole
 * records, at records passed in a second time, at secrets, and at thrown values that are no errors
 * or form a circle.
 */
import { describe, expect, test } from 'vitest';
import type { ProfileLoadErrorCode, ProfileLoadOperation } from '../../../shared/protocol/connections';
import { webPageFailure } from '../clients/awsFailure';
import { profileLoadErrorToException } from './crashReporter';
import { ExplainedError } from './ExplainedError';
import { type FailureContext, toProfileLoadError } from './toProfileLoadError';

const dev: FailureContext = { profile: 'dev', operation: 'load-profile' };

/**
 * The code doubles as the name, and more is assigned last, so it can add fields such as statusCode
 * or errno.
 */
function failure(code: string, message = '', more: object = {}): Error {
  return Object.assign(new Error(message), { name: code, code, ...more });
}

/**
 * Shared by three rows below, because the same answer means different things: for load-region in
 * af-south-1 the region is disabled, while in us-east-1, or when validating a profile, the
 * credentials are invalid.
 */
const INVALID_TOKEN = failure('InvalidClientTokenId', 'The security token included in the request is invalid.');

// Several rows hold words that fit more than one code, so they pin which reading wins. The access
// denied row names a resource ssl-logs, and the proxy row contains ECONNREFUSED, which alone gives
// AWS_ENDPOINT_UNREACHABLE.
test.each<[ProfileLoadErrorCode, unknown, { operation?: ProfileLoadOperation; region?: string }?]>([
  ['AWS_STS_REGION_DISABLED', failure('Denied', 'STS is not activated in this region: the security token is invalid')],
  ['AWS_REGION_DISABLED', INVALID_TOKEN, { operation: 'load-region', region: 'af-south-1' }],
  ['AWS_CREDENTIALS_INVALID', INVALID_TOKEN, { operation: 'load-region', region: 'us-east-1' }],
  ['AWS_CREDENTIALS_INVALID', INVALID_TOKEN, { operation: 'validate-profile', region: 'af-south-1' }],
  ['AWS_SSO_LOGIN_REQUIRED', new Error('The SSO session has expired')],
  ['AWS_MFA_CANCELLED', new Error('MFA entry was cancelled')],
  ['AWS_MFA_REQUIRED', failure('ExpiredToken', 'The MFA session has expired. Enter a new MFA code to continue.')],
  ['AWS_CREDENTIAL_PROCESS_FAILED', failure('ExpiredToken', 'expired'), { operation: 'credential-process' }],
  ['AWS_CREDENTIALS_EXPIRED', failure('ExpiredTokenException', 'The security token in the request is expired')],
  ['AWS_CREDENTIALS_INVALID', failure('CredentialsError', 'could not load credentials for profile dev')],
  ['AWS_REGION_DISABLED', failure('OptInRequired')],
  ['AWS_ACCESS_DENIED', failure('AccessDeniedException', 'not authorized to perform dynamodb:ListTables on ssl-logs')],
  ['AWS_THROTTLED', failure('ThrottlingException', 'Rate exceeded')],
  ['AWS_PROXY_ERROR', failure('NetworkingError', 'The proxy refused the connection: connect ECONNREFUSED')],
  ['AWS_ENDPOINT_UNREACHABLE', webPageFailure('sts.amazonaws.com', 200)],
  ['AWS_TLS_ERROR', failure('NetworkingError', 'self-signed certificate in certificate chain')],
  ['AWS_UNKNOWN_ERROR', failure('ValidationException', 'No attribute certificate', { statusCode: 400 })],
  ['AWS_DNS_ERROR', failure('NetworkingError', 'getaddrinfo ENOTFOUND dynamodb.eu-west-9.amazonaws.com')],
  ['AWS_CONNECT_TIMEOUT', new Error('Promise Timed Out')],
  ['AWS_ENDPOINT_UNREACHABLE', new Error('Failed', { cause: failure('ECONNREFUSED') })],
  ['AWS_CONFIG_MALFORMED', new Error('Failed to find source profile base: source profile base was not found')],
  ['AWS_UNKNOWN_ERROR', null],
])('%s is what %s means', (code, error, context) => {
  const record = toProfileLoadError(error, { ...dev, ...context });
  expect(record.code).toBe(code);
  expect(record.message).toMatch(/dev/);
});

// Profile and resource names are free text and may contain words such as sso, proxy or tokens.
// These rows make sure that such words do not decide the code: a profile called my proxy (dev) is
// no proxy failure. In the second row the message names another profile than the context does.
test.each<[ProfileLoadErrorCode, string, string]>([
  ['AWS_MFA_REQUIRED', 'sso-dev', 'The MFA session for profile sso-dev has expired. Enter a new MFA code to continue.'],
  ['AWS_MFA_REQUIRED', 'role', 'The MFA session for profile sso-dev has expired. Enter a new MFA code to continue.'],
  ['AWS_CREDENTIALS_INVALID', 'my proxy (dev)', 'could not load credentials for profile my proxy (dev)'],
  ['AWS_CONFIG_MALFORMED', 'dev', 'Failed to find source profile proxy-dev for profile dev'],
  ['AWS_SSO_LOGIN_REQUIRED', 'sso', 'The cached AWS SSO session for profile "sso" is invalid.'],
  [
    'AWS_ACCESS_DENIED',
    'dev',
    'User: arn:aws:sts::1:assumed-role/AWSReservedSSO_Admin/me is not authorized to perform: dynamodb:Scan on resource: arn:aws:dynamodb:eu-west-1:1:table/tokens',
  ],
])('%s stays what it is in a profile %s', (code, profile, message) => {
  expect(toProfileLoadError(new Error(message), { ...dev, profile }).code).toBe(code);
});

test('a record says what happened, where, and what AWS answered', () => {
  const thrown = failure('ThrottlingException', 'Rate exceeded', {
    statusCode: 400,
    requestId: 'REQ1',
    attempts: 4,
    time: new Date('2026-01-02T03:04:05Z'),
  });
  // The dev context sets no timestamp, so the record takes the time that the error carries.
  const record = toProfileLoadError(thrown, { ...dev, operation: 'load-region', region: 'eu-west-1' });
  expect(record).toMatchObject({
    category: 'service',
    retryable: true,
    message: 'AWS throttled the request while loading region eu-west-1 for profile dev. Wait briefly, then retry.',
    timestamp: '2026-01-02T03:04:05.000Z',
    request: { requestId: 'REQ1', statusCode: 400, attempts: 4 },
    cause: { name: 'ThrottlingException', message: 'Rate exceeded' },
  });
  // Passing the record in again must change nothing: its own operation load-region and region
  // eu-west-1 win over what dev says.
  expect(toProfileLoadError(record, dev)).toEqual(record);
  expect(profileLoadErrorToException(record).message).toBe(
    '[AWS_THROTTLED] ThrottlingException (ThrottlingException): Rate exceeded',
  );
});

test('what the program itself has to say stands below the general sentence, wherever it comes from', () => {
  const explained = new ExplainedError('Start the database.');
  // The hint sits on the nested cause, so it is found only by following the chain from the outer
  // error.
  const record = toProfileLoadError(new Error('fetch failed', { cause: explained }), dev);
  expect(record).toMatchObject({ message: 'Sorvanta could not load profile dev.', hint: 'Start the database.' });
});

test('a record of another version is no longer trusted', () => {
  // With version 2 the object is no longer taken as a record but described as a plain thrown
  // object, which is why its cause is named Object.
  const record = { ...toProfileLoadError(new Error('x'), dev), version: 2, code: 'AWS_ACCESS_DENIED' };
  expect(toProfileLoadError(record, dev).cause.name).toBe('Object');
});

describe('no secret gets into a record', () => {
  const secret = 'wJalrXUtnFEMI-EXAMPLEKEY';

  test('from a message, a stack or a nested cause', () => {
    const thrown = new Error(`aws_secret_access_key = ${secret}`, {
      cause: { message: `{"SecretAccessKey":"${secret}"}`, stack: `Bearer ${secret}` },
    });
    expect(JSON.stringify(toProfileLoadError(thrown, dev))).not.toContain(secret);
  });

  test('from the output of a credential process, also when the record comes back', () => {
    const context: FailureContext = { ...dev, operation: 'credential-process' };
    const record = toProfileLoadError(failure('E1', `printed ${secret}`), context);
    expect(record.cause).toMatchObject({
      message: 'credential_process failed with error code E1; command output omitted',
    });
    // The replaced cause carries no code and dev says load-profile, yet the output must be left
    // out, because the record itself still says credential-process.
    const returned = toProfileLoadError({ ...record, cause: { message: `printed ${secret}` } }, dev);
    expect(JSON.stringify([record, returned])).not.toContain(secret);
  });
});

test('any thrown value is described', () => {
  const cause = (thrown: unknown) => toProfileLoadError(thrown, dev).cause;
  // Reading message throws here, while the enumerable key can still be listed.
  const unreadable = Object.defineProperty({}, 'message', {
    get: () => {
      throw new Error('no');
    },
    enumerable: true,
  });
  expect(cause(null)).toMatchObject({ name: 'UnknownThrownValue', message: 'null was thrown' });
  expect(cause('')).toMatchObject({ name: 'ThrownString', message: 'Empty string was thrown' });
  expect(cause(5n)).toMatchObject({ name: 'Thrownbigint', message: '5' });
  expect(cause({ b: 1, a: 2, password: 'x' })).toMatchObject({
    name: 'Object',
    message: 'Unexpected object was thrown (keys: b, a)',
  });
  // The password key is left out of the list, so an object with nothing else counts as empty.
  expect(cause({ password: 'x' }).message).toBe('An empty object was thrown');
  expect(cause(unreadable).message).toBe('Unexpected object was thrown (keys: message)');
  expect(cause(failure('E', 'm', { errno: -111 })).errno).toBe('-111');
});

test('causes are followed to a limit and never in a circle', () => {
  // Nine wraps around the first error make ten in a row; the record keeps the outermost as its
  // cause and five more in chain.
  const deep = Array.from({ length: 9 }).reduce<Error>(
    (cause, _, index) => new Error(`${index}`, { cause }),
    new Error(),
  );
  expect(toProfileLoadError(deep, dev).cause.chain).toHaveLength(5);
  // The two objects point at each other: first becomes the cause, second the only link, and the
  // way back to first ends the walk.
  const [first, second]: { message: string; cause?: object }[] = [{ message: 'a' }, { message: 'b' }];
  Object.assign(first!, { cause: second });
  Object.assign(second!, { cause: first });
  expect(toProfileLoadError(first, dev).cause.chain).toHaveLength(1);
});
