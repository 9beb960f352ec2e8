/*
 * Takes one profile from "connecting" to its outcome: ready, signed out or failed. The inner
 * function returns that outcome instead of writing it, so the outer one can still drop it when it
 * has become stale. Certificates come first, then credentials, then regions, and the first step
 * that does not succeed ends the work.
 */
import type { ProfileLoadErrorRecord } from '../../../../shared/protocol/connections';
import { crashReporter, profileLoadErrorToException } from '../../errors/crashReporter';
import type { RegionLoadOptions } from '../../regions/lazyRegions';
import { loadRegionsForProfiles } from '../../regions/loadRegionsForProfiles';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { describeProfileFailure } from '../profileResults';
import { type ProfileValidation, validateProfile } from './validateProfile';

export interface ProfileConnection extends RegionLoadOptions {
  validation: ProfileValidation;
}

/** Gives the profile its credentials and its first tables. Never fails: what goes wrong becomes the profile's error. */
export async function connectProfile(
  store: ProfileStore,
  profile: AwsProfile,
  connection: ProfileConnection,
): Promise<void> {
  profile.status = 'connecting';
  const { status, error } = await connect(store, profile, connection);
  // The user may have signed in meanwhile, through another profile.
  if (connection.signal?.aborted || profile.status !== 'connecting') return;
  // Undefined both after success and after a failure; only the error tells them apart, and
  // waitForFirstTables checks both.
  profile.status = status;
  if (error) reportProfileLoadError(store, profile, error);
}

async function connect(
  store: ProfileStore,
  profile: AwsProfile,
  { validation, fullScan, signal }: ProfileConnection,
): Promise<Pick<AwsProfile, 'status' | 'error'>> {
  const caBundleError = store.https.caBundleErrorOf(profile);
  if (caBundleError) return { error: caBundleError };
  try {
    // Waiting for the user is no failure, so no error is sent.
    if (!(await validateProfile(profile, validation))) return { status: 'signed-out' };
    // This signal is not the one in validation, which startAwsProfiles also ends at the reload
    // limit.
    await loadRegionsForProfiles([profile], store.send, { fullScan, signal });
    return {};
  } catch (failure) {
    // An endpoint outranks SSO here because validateProfile tries it first.
    const operation = profile.sso && !profile.endpointUrl ? 'authenticate-sso' : 'validate-profile';
    return { error: describeProfileFailure(store, { profileName: profile.name, operation, failure }) };
  }
}

function reportProfileLoadError(store: ProfileStore, profile: AwsProfile, error: ProfileLoadErrorRecord): void {
  profile.error = error;
  // Known categories reach only the page.
  if (error.category === 'unknown') {
    crashReporter.captureException(profileLoadErrorToException(error), { extra: { profileLoadError: error } });
  }
  store.send('PROFILE_INVALID', { name: profile.name, error });
}
