/*
 * Makes one STS GetCallerIdentity call with a profile's credentials and turns a failure into a
 * ProfileReloadError with a message for the user. validateReloadCredentials wraps
 * checkCredentials, which lets the raw error through. An aborted signal takes precedence over both
 * messages.
 */
import { DEFAULT_REGION } from '../../../shared/text/awsRegions';
import { stsClient } from '../awsClients';
import { errorMessageOf } from '../errors/thrownValue';
import { toProfileLoadError } from '../errors/toProfileLoadError';
import { AWS_ANSWER_TIMEOUT_MS } from '../timeLimits';
import type { AwsProfile } from '../types';
import { ProfileReloadError } from './ProfileReloadError';

/** Asks AWS whether it accepts the profile's credentials. Fails with what AWS or the connection says. */
export async function checkCredentials(profile: AwsProfile, signal?: AbortSignal): Promise<void> {
  const sts = stsClient({
    profile: profile.name,
    region: profile.defaultRegion || DEFAULT_REGION,
    credentials: profile.credentials,
    retries: 1,
    connectTimeoutMs: AWS_ANSWER_TIMEOUT_MS,
    timeoutMs: AWS_ANSWER_TIMEOUT_MS,
  });
  // This STS call needs no IAM permission, so it tests the keys themselves and not what they may
  // do.
  await sts.getCallerIdentity({}, signal && { abortSignal: signal });
}

/** The same check, with failures that are written for the user. */
export async function validateReloadCredentials(profile: AwsProfile, signal?: AbortSignal): Promise<void> {
  signal?.throwIfAborted();
  try {
    await checkCredentials(profile, signal);
  } catch (error) {
    // An abort during the call also lands here. Throwing the signal's reason keeps a cancelled
    // reload from being reported as rejected credentials.
    signal?.throwIfAborted();
    const { name } = profile;
    const reason = errorMessageOf(error);
    // Only the category is used, to choose between the two codes. The message keeps the original
    // reason.
    const { category } = toProfileLoadError(error, { profile: name, operation: 'validate-profile' });
    throw category === 'network'
      ? new ProfileReloadError('RELOAD_FAILED', `AWS could not be asked about profile ${name}: ${reason}`)
      : new ProfileReloadError(
          'AUTHENTICATION_FAILED',
          `AWS rejected the refreshed credentials for profile ${name}: ${reason}`,
        );
  }
}
