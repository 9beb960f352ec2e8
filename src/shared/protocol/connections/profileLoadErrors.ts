export const PROFILE_LOAD_ERROR_CATEGORIES = [
  'credentials',
  'authorization',
  'configuration',
  'network',
  'service',
  'unknown',
] as const;
export type ProfileLoadErrorCategory = (typeof PROFILE_LOAD_ERROR_CATEGORIES)[number];

export const PROFILE_LOAD_ERROR_CODES = [
  'AWS_CREDENTIALS_EXPIRED',
  'AWS_CREDENTIALS_INVALID',
  'AWS_SSO_LOGIN_REQUIRED',
  'AWS_MFA_REQUIRED',
  'AWS_MFA_CANCELLED',
  'AWS_CREDENTIAL_PROCESS_FAILED',
  'AWS_ACCESS_DENIED',
  'AWS_REGION_DISABLED',
  'AWS_STS_REGION_DISABLED',
  'AWS_DNS_ERROR',
  'AWS_PROXY_ERROR',
  'AWS_TLS_ERROR',
  'AWS_CONNECT_TIMEOUT',
  'AWS_ENDPOINT_UNREACHABLE',
  'AWS_THROTTLED',
  'AWS_CONFIG_MALFORMED',
  'AWS_UNKNOWN_ERROR',
] as const;
export type ProfileLoadErrorCode = (typeof PROFILE_LOAD_ERROR_CODES)[number];

export const PROFILE_LOAD_OPERATIONS = [
  'validate-profile',
  'load-profile',
  'load-region',
  'authenticate-sso',
  'authenticate-mfa',
  'credential-process',
  'refresh-credentials',
] as const;
export type ProfileLoadOperation = (typeof PROFILE_LOAD_OPERATIONS)[number];

/** Why a profile or one of its regions could not be loaded. Every text in it is free of secrets. */
export interface ProfileLoadErrorRecord {
  kind: 'SorvantaProfileLoadError';
  version: 1;
  category: ProfileLoadErrorCategory;
  code: ProfileLoadErrorCode;
  retryable: boolean;
  /** Says to the user what happened and what to do. */
  message: string;
  hint?: string | undefined;
  profile: string;
  region?: string | undefined;
  operation: ProfileLoadOperation;
  /** ISO 8601, UTC, with milliseconds. */
  timestamp: string;
  request?: RequestInfo | undefined;
  /** What was thrown; its `chain` holds the causes below it, outermost first. */
  cause: ErrorCause & { chain?: ErrorCause[] | undefined };
}

export interface ErrorCause {
  name: string;
  message: string;
  code?: string | undefined;
  stack?: string | undefined;
  errno?: string | undefined;
  syscall?: string | undefined;
  hostname?: string | undefined;
}

/** What AWS said about the failed request. */
export interface RequestInfo {
  requestId?: string | undefined;
  extendedRequestId?: string | undefined;
  statusCode?: number | undefined;
  attempts?: number | undefined;
  retryDelayMs?: number | undefined;
}
