/*
 * Holds, for each code that classifyAwsError can give, the category, the sentence for the user and
 * whether trying again may help. A sentence is built from the place of the failure, so one entry
 * serves all profiles and regions. Messages about loading share `target`, which names the region
 * only when there is one; those about credentials name just the profile.
 */
import type { ProfileLoadErrorCategory, ProfileLoadErrorCode } from '../../../shared/protocol/connections';

/** What failed to load; both texts are free of secrets. */
export interface FailurePlace {
  profile: string;
  /**
   * Absent when the failure concerns the profile as a whole.
   */
  region?: string | undefined;
  /** Where the keys of the profile stand that AWS refused. */
  keysFile?: string | undefined;
}

interface ErrorCode {
  category: ProfileLoadErrorCategory;
  /** Whether the same request may succeed a moment later. */
  retryable?: true;
  message(place: FailurePlace): string;
  hint?: string;
}

/**
 * The Record type demands an entry for each code, so a new code does not compile until it has its
 * text here.
 */
export const ERROR_CODES: Readonly<Record<ProfileLoadErrorCode, ErrorCode>> = {
  AWS_CREDENTIALS_EXPIRED: {
    category: 'credentials',
    // With a keysFile the user is sent to that file, since signing in again does not renew keys
    // written there; otherwise the advice is to authenticate.
    message: ({ profile, keysFile }) =>
      `AWS credentials for ${profile} have expired. ${keysFile ? `Put new ones into ${keysFile}` : 'Authenticate again'}, then retry.`,
  },
  AWS_CREDENTIALS_INVALID: {
    category: 'credentials',
    message: ({ profile, keysFile }) =>
      `AWS credentials for ${profile} are invalid. Check ${keysFile ? `them in ${keysFile}` : 'the profile credentials'}, then retry.`,
  },
  AWS_SSO_LOGIN_REQUIRED: {
    category: 'credentials',
    message: ({ profile }) => `AWS SSO login is required for ${profile}. Authenticate, then retry.`,
  },
  AWS_MFA_REQUIRED: {
    category: 'credentials',
    message: ({ profile }) => `MFA authentication is required for ${profile}. Authenticate, then retry.`,
  },
  AWS_MFA_CANCELLED: {
    category: 'credentials',
    retryable: true,
    message: ({ profile }) => `MFA authentication was cancelled for ${profile}. Authenticate again to continue.`,
  },
  AWS_CREDENTIAL_PROCESS_FAILED: {
    category: 'credentials',
    message: ({ profile }) =>
      `The credential_process for ${profile} failed. Check the command configuration, then retry.`,
  },
  AWS_ACCESS_DENIED: {
    category: 'authorization',
    message: place => `AWS denied access while loading ${target(place)}. Check its DynamoDB permissions.`,
  },
  AWS_REGION_DISABLED: {
    category: 'configuration',
    // Also used when AWS calls the keys unknown while a region is loaded or credentials are
    // refreshed, if that region needs opting in. Advice to check the keys would then mislead.
    message: ({ profile, region = 'requested' }) =>
      `AWS region ${region} is not enabled for ${profile}. Enable it or exclude it in Settings.`,
    hint: 'Exclude this region in Settings to stop scanning it.',
  },
  AWS_STS_REGION_DISABLED: {
    category: 'configuration',
    message: ({ profile, region = 'requested' }) =>
      `AWS STS is not activated in region ${region} for ${profile}. Activate it under IAM > Account settings > STS regional endpoints, or exclude the region in Settings.`,
    hint: 'Activate the STS regional endpoint in IAM > Account settings, or exclude this region in Settings.',
  },
  AWS_DNS_ERROR: {
    category: 'network',
    retryable: true,
    message: place =>
      `Sorvanta could not resolve the AWS endpoint while loading ${target(place)}. Check DNS and network settings.`,
  },
  AWS_PROXY_ERROR: {
    category: 'network',
    retryable: true,
    // Speaks of a configured proxy, which is why the classifier sends a WebPageError to
    // AWS_ENDPOINT_UNREACHABLE instead.
    message: place => `The configured proxy could not reach AWS while loading ${target(place)}. Check proxy settings.`,
  },
  AWS_TLS_ERROR: {
    category: 'network',
    // The one network failure without `retryable`: a certificate that was refused will hardly be
    // accepted a moment later.
    message: place => `A TLS certificate error prevented loading ${target(place)}. Check CA and HTTPS settings.`,
  },
  AWS_CONNECT_TIMEOUT: {
    category: 'network',
    retryable: true,
    message: place => `The AWS connection timed out while loading ${target(place)}. Check the network, then retry.`,
  },
  AWS_ENDPOINT_UNREACHABLE: {
    category: 'network',
    retryable: true,
    message: place =>
      `The AWS endpoint was unreachable while loading ${target(place)}. Check endpoint and network settings.`,
  },
  AWS_THROTTLED: {
    category: 'service',
    retryable: true,
    message: place => `AWS throttled the request while loading ${target(place)}. Wait briefly, then retry.`,
  },
  AWS_CONFIG_MALFORMED: {
    category: 'configuration',
    // Covers a faulty SSO configuration too, where a request to sign in would lead nowhere.
    message: ({ profile }) =>
      `AWS configuration for ${profile} is malformed or incomplete. Check the profile configuration.`,
  },
  AWS_UNKNOWN_ERROR: {
    category: 'unknown',
    // The fallback for failures that fit none of the classifier's rules.
    message: place => `Sorvanta could not load ${target(place)}.`,
  },
};

/**
 * Gives "region eu-west-1 for profile dev", or "profile dev" without a region.
 */
function target({ profile, region }: FailurePlace): string {
  return region ? `region ${region} for profile ${profile}` : `profile ${profile}`;
}
