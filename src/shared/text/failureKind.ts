import type { ProfileLoadErrorCode } from '../protocol/connections';
import { FAILURE_KINDS, type FailureKind } from '../protocol/failureKinds';
import { readMember, walkCauses } from './causes';

interface Meaning {
  kind: FailureKind;
  /** As AWS, Node and the SDK call such failures, without the "Exception" that some services put at the end. */
  names: readonly string[];
}

/** Everything that is known of failures: one more name for a known cause belongs here, and nowhere else. */
const MEANINGS = {
  /** New credentials may replace these two without the user. */
  'expired-session': { kind: 'signed-out', names: ['ExpiredToken', 'TokenRefreshRequired', 'RequestExpired'] },
  'unknown-keys': { kind: 'signed-out', names: ['InvalidClientTokenId', 'UnrecognizedClient'] },
  'no-credentials': { kind: 'signed-out', names: ['CredentialsError', 'MissingCredentialsError'] },
  'user-needed': { kind: 'signed-out', names: ['AUTH_REQUIRED', 'AuthRequiredError', 'SsoAuthenticationError'] },
  /** A wrong secret key or a wrong clock: signing in again would not help. */
  'wrong-signature': {
    kind: 'other',
    names: ['SignatureDoesNotMatch', 'InvalidSignature', 'IncompleteSignature', 'MissingAuthenticationToken'],
  },
  denied: { kind: 'denied', names: ['AccessDenied', 'UnauthorizedOperation'] },
  missing: { kind: 'missing', names: ['ResourceNotFound'] },
  /** The program itself no longer lists the table. */
  'not-loaded': { kind: 'missing', names: ['TABLE_NOT_FOUND'] },
  /** Refused for the rate of requests, so that surely nothing was carried out. */
  throttled: {
    kind: 'throttled',
    names: [
      'Throttling',
      'ThrottlingError',
      'Throttled',
      'RequestThrottled',
      'TooManyRequests',
      'RequestLimitExceeded',
      'ProvisionedThroughputExceeded',
    ],
  },
  /** Too many tables change at once. */
  busy: { kind: 'other', names: ['LimitExceeded'] },
  'server-error': { kind: 'other', names: ['InternalServerError', 'ServiceUnavailable'] },
  timeout: { kind: 'unreachable', names: ['TimeoutError', 'RequestTimeout', 'ETIMEDOUT', 'ESOCKETTIMEDOUT'] },
  'unknown-host': { kind: 'unreachable', names: ['ENOTFOUND', 'EAI_AGAIN'] },
  'no-connection': {
    kind: 'unreachable',
    names: [
      'NetworkingError',
      'UnknownEndpoint',
      'EndpointError',
      'ECONNREFUSED',
      'ECONNRESET',
      'EHOSTUNREACH',
      'ENETUNREACH',
    ],
  },
  unknown: { kind: 'other', names: [] },
} as const satisfies Record<string, Meaning>;

export type FailureCause = keyof typeof MEANINGS;

/** The program's own codes for profiles and regions that could not be loaded. */
const PROFILE_ERROR_CAUSES: Readonly<Record<ProfileLoadErrorCode, FailureCause>> = {
  AWS_CREDENTIALS_EXPIRED: 'expired-session',
  AWS_SSO_LOGIN_REQUIRED: 'expired-session',
  AWS_CREDENTIALS_INVALID: 'no-credentials',
  AWS_CREDENTIAL_PROCESS_FAILED: 'no-credentials',
  AWS_MFA_REQUIRED: 'user-needed',
  AWS_MFA_CANCELLED: 'user-needed',
  AWS_ACCESS_DENIED: 'denied',
  AWS_THROTTLED: 'throttled',
  AWS_CONNECT_TIMEOUT: 'timeout',
  AWS_DNS_ERROR: 'unknown-host',
  AWS_PROXY_ERROR: 'no-connection',
  AWS_TLS_ERROR: 'no-connection',
  AWS_ENDPOINT_UNREACHABLE: 'no-connection',
  AWS_REGION_DISABLED: 'unknown',
  AWS_STS_REGION_DISABLED: 'unknown',
  AWS_CONFIG_MALFORMED: 'unknown',
  AWS_UNKNOWN_ERROR: 'unknown',
};

const CAUSES = new Map<unknown, FailureCause>([
  ...Object.entries(MEANINGS).flatMap(([cause, { names }]) =>
    names.map(name => [name, cause as FailureCause] as const),
  ),
  ...(Object.entries(PROFILE_ERROR_CAUSES) as [string, FailureCause][]),
]);

/** How failures that have no name of their own say that somebody has to sign in. */
const SIGNED_OUT =
  /could not load credentials|credentials?.*(?:expired|invalid|unavailable)|(?:security|session) token.*(?:expired|invalid)|run\s+['"]?aws sso login|sso.*(?:login|required|expired)/i;

/** What the user or AWS chose to call something: it may be "login-events" or "sso-expired". */
const CHOSEN_NAMES =
  /\barn:\S+|(?<=\b(?:profile|table|role) )"[^"]*"|(?<=(?:\bfor |\bsource |--)profile )(?!not\b)\S+|(?<=\btable )\S+/gi;

const MAX_CAUSES = 5;

/** The kind that a failure carries; for one that carries none, what its name says. */
export function failureKindOf(failure: unknown): FailureKind {
  const kind = readMember(failure, 'kind');
  return FAILURE_KINDS.find(known => known === kind) ?? MEANINGS[failureCauseOf(failure)].kind;
}

/** Why something failed, by the first cause that has a known name. Texts count only where no service answered. */
export function failureCauseOf(failure: unknown): FailureCause {
  const causes = [...walkCauses(failure, MAX_CAUSES)];
  for (const cause of causes) {
    const named = causeNamedBy(cause);
    if (named) return named;
    if (typeof readMember(cause, 'statusCode') === 'number') return 'unknown';
  }
  const messages = causes.map(cause => readMember(cause, 'message')).filter(message => typeof message === 'string');
  return SIGNED_OUT.test(withoutChosenNames(messages.join('\n'))) ? 'expired-session' : 'unknown';
}

/** Whether the service refused a request for its rate, so that it surely changed nothing. */
export function isThrottlingError(failure: unknown): boolean {
  return causeNamedBy(failure) === 'throttled';
}

/** Whether a request failed in a way that leaves open whether it was carried out. */
export function isTransientError(failure: unknown): boolean {
  const cause = causeNamedBy(failure) ?? 'unknown';
  if (cause === 'throttled') return false;
  if (cause === 'server-error' || MEANINGS[cause].kind === 'unreachable') return true;
  return readMember(failure, 'retryable') === true || Number(readMember(failure, 'statusCode')) >= 500;
}

/** Whether the same request may succeed a little later. */
export function isRetryableError(failure: unknown): boolean {
  return isThrottlingError(failure) || isTransientError(failure) || causeNamedBy(failure) === 'busy';
}

/** Finds the names of these causes anywhere in a text, and whatever else tells of them. */
export function failureNames(causes: readonly FailureCause[], ...others: RegExp[]): RegExp {
  const names = causes.flatMap((cause): readonly string[] => MEANINGS[cause].names);
  return new RegExp([...names, ...others.map(({ source }) => source)].join('|'), 'i');
}

export function withoutChosenNames(text: string): string {
  return text.replace(CHOSEN_NAMES, '');
}

function causeNamedBy(failure: unknown): FailureCause | undefined {
  return causeOfName(readMember(failure, 'code')) ?? causeOfName(readMember(failure, 'name'));
}

function causeOfName(name: unknown): FailureCause | undefined {
  return typeof name === 'string' ? CAUSES.get(name.replace(/Exception$/, '')) : undefined;
}
