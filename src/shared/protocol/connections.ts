/*
 * Optional members that are copied from a record of the backend also accept undefined:
 * whether a member is missing or undefined makes no difference to a reader.
 */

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

export interface ProfileReference {
  profileName: string;
}

/** A profile as the page knows it: nothing that could sign a request or run a command. */
export interface ProfileSummary {
  name: string;
  defaultRegion?: string | undefined;
  regions: RegionSummary[];
  error?: ProfileLoadErrorRecord | undefined;
  sso: boolean;
  sourceProfile?: string | undefined;
  mfaSerial?: string | undefined;
  credentialProcess?: 'configured' | undefined;
  /** The window has opened without it: a PROFILE_RESULT tells how its load ended. */
  connecting?: boolean | undefined;
  /** Valid, but without regions until the user authenticates. */
  lazy?: boolean | undefined;
  authenticationRequired: boolean;
  /** Local endpoints only, in normalised form. */
  endpointUrl?: string | undefined;
  localEndpoint: boolean;
  /** Milliseconds that the last listing of all regions took. */
  performance?: number | undefined;
  /** Shows what was known before a reload that failed, wholly or in part. */
  stale?: boolean | undefined;
  staleReason?: string | undefined;
}

export interface RegionSummary {
  name: string;
  empty?: boolean | undefined;
  stale?: boolean | undefined;
  /** The account has not opted in to this region. */
  disabled?: boolean | undefined;
  staleReason?: string | undefined;
  /** Tables as remembered from `listedAt` (ISO time). */
  cached?: boolean | undefined;
  listedAt?: string | undefined;
  /** Known, but its tables have not been listed yet. */
  pending?: boolean | undefined;
  error?: ProfileLoadErrorRecord | undefined;
  tables: { tableName: string }[];
}

/** Where and how to look for local endpoints. */
export interface OfflineConfig {
  port?: number | undefined;
  regions?: string[] | undefined;
  /** Signs requests to local endpoints in place of the built-in key. */
  overrideAccessKey?: string | undefined;
  endpoints?: string[] | undefined;
}

export interface ProfilesRequest {
  offline?: boolean | undefined;
  /** Lists every region again, not only those that were in use. */
  reload?: boolean | undefined;
  /** Serves as the choice only while the backend has none of its own. */
  includedProfiles?: string[] | undefined;
  offlineConfig?: OfflineConfig | undefined;
}

export interface InvalidProfile {
  name: string;
  error: ProfileLoadErrorRecord;
}

/** A profile that loaded, or the failure of one; only the first has `regions`. */
export type ProfileResult = ProfileSummary | InvalidProfile;

export interface IncludedProfiles {
  includedProfiles: string[];
  /** Grows with every change, so that a late message is recognised as such. */
  revision: number;
}

export interface PotentialProfiles extends IncludedProfiles {
  profiles: string[];
}

export interface IncludedProfilesChange {
  includedProfiles: string[];
  /** The list as last shown: only what the user changed since is applied. */
  previousIncludedProfiles?: string[] | undefined;
}

export interface IncludedProfilesSaveFailed extends Partial<IncludedProfiles> {
  message: string;
}

export interface RegionTablesRequest extends ProfileReference {
  region: string;
  /** Lists the tables again even when they are already known. */
  force?: boolean | undefined;
}

export interface RegionResult extends ProfileReference {
  region: RegionSummary;
}

export interface OpenedRegions {
  profileKey: string;
  regions: string[];
}

export interface ReloadProfileRequest extends ProfileReference {
  mfaCode?: string | undefined;
  offlineConfig?: OfflineConfig | undefined;
}

export type ProfileReloadErrorCode =
  | 'AUTHENTICATION_FAILED'
  | 'MFA_REQUIRED'
  | 'RELOAD_TIMED_OUT'
  | 'RELOAD_CANCELLED'
  | 'RELOAD_FAILED'
  | 'PROFILE_REMOVED'
  | 'PROFILE_EXCLUDED';

export type ReloadProfileResult =
  | {
      status: 'success';
      profileName: string;
      profile: ProfileSummary;
      partial: boolean;
      /** Regions that show their last known tables. */
      failedRegions: string[];
    }
  | {
      status: 'error';
      profileName: string;
      code: ProfileReloadErrorCode;
      message: string;
      /** Only with MFA_REQUIRED. */
      mfaSerial?: string | undefined;
    };

export interface MfaCode extends ProfileReference {
  mfa: string;
}

export type AuthenticationMethod = 'mfa' | 'sso' | 'credential-process';

/** The credentials of a profile ended and only the user can renew them. */
export interface AuthRequired extends ProfileReference {
  method: AuthenticationMethod;
  /** Only with the method "mfa". */
  mfaSerial?: string | undefined;
  error: ProfileLoadErrorRecord;
}

export interface SessionRefreshError extends ProfileReference {
  error: ProfileLoadErrorRecord;
}

export interface AddProfileRequest {
  name: string;
  type: 'accessSecretKeyPair' | 'sso' | 'credential_process' | 'mfa';
  region?: string | undefined;
  /** Sections to append to the AWS credentials file and to the AWS config file. */
  credentials?: string | undefined;
  config?: string | undefined;
}

export type AddProfileResult =
  | { ok: true; name: string; written: { kind: AwsFileKind; path: string }[] }
  | { ok: false; name: string; message: string };

/** A member that is absent leaves that file as it is; an empty text means the default file again. */
export interface CustomAwsFilePaths {
  configFile?: string;
  sharedCredentialsFile?: string;
}

export interface EndpointTestRequest {
  requestId: string;
  endpoints: string[];
  region?: string | undefined;
  overrideAccessKey?: string | undefined;
}

export interface EndpointTestReply {
  requestId: string;
  results: EndpointTestResult[];
}

export type EndpointTestResult = EndpointTestSuccess | EndpointTestFailure;

export interface EndpointTestSuccess {
  endpoint: string;
  ok: true;
  latencyMs: number;
  service: 'LocalStack' | 'DynamoDB Local' | 'DynamoDB-compatible';
  version?: string | undefined;
}

export interface EndpointTestFailure {
  /** As entered when it is no valid address. */
  endpoint: string;
  ok: false;
  latencyMs: number;
  errorCode: EndpointTestErrorCode;
  message: string;
}

export type EndpointTestErrorCode =
  | 'invalid-endpoint'
  | 'timeout'
  | 'connection-refused'
  | 'tls-certificate'
  | 'tls-protocol'
  | 'auth-signature'
  | 'wrong-service'
  | 'malformed-response'
  | 'network-error';

export type AwsFileKind = 'config' | 'credentials';

/** What was found at the place of one AWS file. */
export interface AwsFileRecord {
  kind: AwsFileKind;
  path: string;
  source: 'custom' | 'environment' | 'default';
  status: 'missing' | 'unreadable' | 'empty' | 'malformed' | 'readable';
  /** The malformed line, counted from 1, and what is wrong with it, without its contents. */
  line?: number | undefined;
  context?: string | undefined;
}

export const PROFILE_DIAGNOSTIC_CODES = [
  'aws_directory_missing',
  'config_and_credentials_missing',
  'config_missing',
  'credentials_missing',
  'files_empty',
  'config_empty',
  'credentials_empty',
  'unreadable_permissions',
  'malformed_ini',
  'sso_sessions_only',
  'no_profiles',
  'default_profile_only',
  'all_profiles_excluded',
  'credential_process_failed',
  'sso_login_required',
  'local_dynamodb_available',
  'offline_no_local',
  'profiles_available',
  'unexpected_error',
] as const;
export type ProfileDiagnosticCode = (typeof PROFILE_DIAGNOSTIC_CODES)[number];

/** Why the search for profiles found what it found, and what the user can do about it. */
export interface ProfileDiscoveryDiagnostic {
  version: 1;
  files: AwsFileRecord[];
  awsDirectory: string;
  detectedProfiles: string[];
  eligibleProfiles: string[];
  excludedProfiles: string[];
  ssoSessionCount: number;
  localDynamodb: { port: number; reachable: boolean };
  offline: boolean;
  details: string[];
  code: ProfileDiagnosticCode;
  severity: 'info' | 'warning' | 'error';
  title: string;
  summary: string;
  nextAction: string;
  /** A shell command to suggest. */
  command?: string | undefined;
  docsUrl?: string | undefined;
}
