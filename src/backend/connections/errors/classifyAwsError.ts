import type { ErrorCause, ProfileLoadErrorCode, ProfileLoadOperation } from '../../../shared/protocol/connections';
import { isOptInRegion } from '../../../shared/text/awsRegions';
import { failureNames, withoutChosenNames } from '../../../shared/text/failureKind';
import { TLS_FAILED } from './tlsFailures';

export interface ClassifiedFailure {
  causes: readonly ErrorCause[];
  /** Name of the profile that failed. */
  profile: string;
  operation: ProfileLoadOperation;
  region?: string | undefined;
  /** Whether a service sent the failure; the connection was then good. */
  hasStatus: boolean;
}

interface Rule {
  code: ProfileLoadErrorCode;
  pattern: RegExp;
  /** A condition beside the pattern. */
  when?: (failure: ClassifiedFailure) => boolean;
}

/** The first rule that fits decides: telling ones stand before general ones. */
const RULES: readonly Rule[] = [
  {
    code: 'AWS_STS_REGION_DISABLED',
    pattern: /STS is not activated in this region|regional STS endpoint|\bsts\b.*not activated/i,
  },
  {
    // A region that the account has not opted in to answers as if the keys were wrong.
    code: 'AWS_REGION_DISABLED',
    pattern: failureNames(['unknown-keys'], /security token.*invalid/),
    when: ({ operation, region }) =>
      (operation === 'load-region' || operation === 'refresh-credentials') && isOptInRegion(region),
  },
  // Signing in would not help.
  { code: 'AWS_CONFIG_MALFORMED', pattern: /InvalidSsoConfiguration/ },
  {
    code: 'AWS_SSO_LOGIN_REQUIRED',
    pattern: /SSOTokenLoadError|sso.*(?:login|required|expired|invalid|token)|run\s+["']?aws sso login/i,
  },
  { code: 'AWS_MFA_CANCELLED', pattern: /mfa.*cancel|cancel.*mfa|user cancelled/i },
  {
    code: 'AWS_MFA_REQUIRED',
    pattern: /MFARequired|MultiFactorAuthentication|multi[- ]factor|mfa (?:code|token|required)/i,
  },
  {
    code: 'AWS_CREDENTIAL_PROCESS_FAILED',
    pattern: /(?:)/,
    when: ({ operation }) => operation === 'credential-process',
  },
  {
    code: 'AWS_CREDENTIAL_PROCESS_FAILED',
    pattern: /credential[_ -]?process|ProcessCredentialsProviderFailure/i,
  },
  {
    code: 'AWS_CREDENTIALS_EXPIRED',
    pattern: failureNames(['expired-session'], /token.*expired|credential.*expired/),
  },
  {
    code: 'AWS_CREDENTIALS_INVALID',
    pattern: failureNames(
      ['unknown-keys', 'wrong-signature', 'no-credentials'],
      /could not load credentials|invalid credentials|security token.*invalid/,
    ),
  },
  {
    code: 'AWS_REGION_DISABLED',
    pattern: /OptInRequired|region.*(?:disabled|not enabled|opt.?in)|not subscribed.*region/i,
  },
  { code: 'AWS_ACCESS_DENIED', pattern: failureNames(['denied'], /not authorized to perform/) },
  { code: 'AWS_THROTTLED', pattern: failureNames(['throttled'], /throttl/) },
  // Whose page it is, nobody knows: that of a hotel, say, where no proxy is configured.
  { code: 'AWS_ENDPOINT_UNREACHABLE', pattern: /WebPageError/ },
  { code: 'AWS_PROXY_ERROR', pattern: /proxy|tunneling socket/i },
  {
    code: 'AWS_TLS_ERROR',
    pattern: TLS_FAILED,
    when: ({ hasStatus }) => !hasStatus,
  },
  { code: 'AWS_DNS_ERROR', pattern: failureNames(['unknown-host'], /DNS|getaddrinfo/) },
  { code: 'AWS_CONNECT_TIMEOUT', pattern: failureNames(['timeout'], /connect timeout|timed out/) },
  {
    code: 'AWS_ENDPOINT_UNREACHABLE',
    pattern: failureNames(['no-connection'], /network-error|connection-refused/),
  },
  {
    code: 'AWS_CONFIG_MALFORMED',
    pattern:
      /SharedIniFileCredentialsProviderFailure|malformed|parse.*(?:config|credentials)|missing .*profile|source profile .*not found|failed to find source profile|no usable source_profile|sso-session .*missing|config profile .*not found/i,
  },
];

export function classifyAwsError(failure: ClassifiedFailure): ProfileLoadErrorCode {
  const causes = failure.causes
    .flatMap(({ name, code, message, errno }) => [name, code, message, errno])
    .filter(Boolean)
    .join(' ');
  const text = withoutNames(causes, failure.profile);
  const rule = RULES.find(({ pattern, when }) => pattern.test(text) && (when?.(failure) ?? true));
  return rule?.code ?? 'AWS_UNKNOWN_ERROR';
}

/** Leaves out what profiles, roles and tables are called: a profile may have the name "sso-login-expired". */
function withoutNames(text: string, profile: string): string {
  const ownName = new RegExp(`(?<=profile "?)${profile.replace(/\W/g, '\\$&')}`, 'gi');
  return withoutChosenNames(text.replace(ownName, ''));
}
