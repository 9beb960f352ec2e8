/*
 * Reloads one loaded profile and replaces it in the store only once the new state is complete. The
 * store's coordinator admits one reload per profile and supplies the abort signal. The work then
 * goes one of two ways, for a local endpoint that stands in no file or for a profile from the AWS
 * files, and both end in the same check, merge and replacement. Regions that list well are sent to
 * the page before that. A failure becomes a ProfileReloadError and marks the old profile stale,
 * unless the signal was aborted.
 */
import type { ReloadProfileRequest } from '../../../../shared/protocol/connections';
import { redactSecrets } from '../../../../shared/text/redaction';
import { logger } from '../../../logging/logger';
import { ProfileReloadError } from '../../credentials/ProfileReloadError';
import { resolveReloadCredentials } from '../../credentials/resolveReloadCredentials';
import { validateReloadCredentials } from '../../credentials/validateReloadCredentials';
import { createLocalEndpointProfile } from '../../endpoints/createLocalEndpointProfile';
import { localEndpointName } from '../../endpoints/localEndpoints';
import { errorMessageOf } from '../../errors/thrownValue';
import { configuredAwsFilePaths } from '../../files/awsFilePaths';
import { readAwsProfiles } from '../../files/readAwsProfiles';
import { profilePreferencesStore } from '../../preferences/ProfilePreferencesStore';
import { invalidateEnabledRegions } from '../../regions/enabledRegions';
import { loadProfileRegions } from '../../regions/loadProfileRegions';
import { settingsStore } from '../../settings/settingsStore';
import { toRegionResult } from '../../summaries/toProfileSummary';
import type { AwsProfile } from '../../types';
import { connectEndpointProfile } from '../load/connectEndpointProfile';
import type { ProfileStore } from '../ProfileStore';
import { clearRefreshInterval, temporaryCredentialsRefreshCron } from '../sessions/refreshTimers';
import { resolveDependentProfiles } from '../sessions/validateProfileLazy';
import { mergeReloadedProfile } from './mergeReloadedProfile';

export interface ProfileReloadOutcome {
  /**
   * The merged object that now stands in the store, not the one that was loaded before.
   */
  profile: AwsProfile;
  /** Regions that could not be listed again and show what was known of them. */
  failedRegions: string[];
}

/**
 * Reads one profile from the AWS files again, renews its credentials and lists its regions. Fails with a
 * `ProfileReloadError`; the profile then stays as it was, and says so. Returns undefined when a reload
 * of the profile is already running.
 */
export function reloadProfile(
  store: ProfileStore,
  request: ReloadProfileRequest,
): Promise<ProfileReloadOutcome> | undefined {
  const { profileName } = request;
  return store.reloads.run(profileName, async signal => {
    try {
      return await performProfileReload(store, request, signal);
    } catch (failure) {
      const error = toReloadError(failure, profileName);
      // Ended from outside, which says nothing about the profile.
      if (!signal.aborted) markStale(store, profileName, error);
      // After an abort the coordinator has already rejected with the reason of the abort, so this
      // error no longer reaches the caller.
      throw error;
    }
  });
}

function toReloadError(failure: unknown, profileName: string): ProfileReloadError {
  // Other failures get the profile's name in front: "the AWS files could not be read completely."
  // becomes "Failed to reload profile moved: the AWS files could not be read completely."
  if (!(failure instanceof ProfileReloadError)) {
    return new ProfileReloadError(
      'RELOAD_FAILED',
      `Failed to reload profile ${profileName}: ${errorMessageOf(failure)}`,
    );
  }
  const { code, message, mfaSerial } = failure;
  // Built anew because the message is logged, kept as the stale reason and sent to the page, and
  // is redacted before that. The serial goes along so that the page can ask for the code.
  return new ProfileReloadError(code, redactSecrets(message), { mfaSerial });
}

function markStale(store: ProfileStore, profileName: string, { code, message }: ProfileReloadError): void {
  logger.warn('Failed to reload profile', profileName, code, message);
  const profile = store.profiles.get(profileName);
  // The object is changed and not replaced, so tables that refer to it stay valid and the identity
  // check in loadRegion still holds.
  if (profile) Object.assign(profile, { stale: true, staleReason: message });
  // A profile that may no longer be loaded must not go on being renewed. After other failures the
  // timer stays, as the old credentials may still serve.
  if (code === 'PROFILE_REMOVED' || code === 'PROFILE_EXCLUDED') clearRefreshInterval(store, profileName);
}

async function performProfileReload(
  store: ProfileStore,
  request: ReloadProfileRequest,
  signal: AbortSignal,
): Promise<ProfileReloadOutcome> {
  const { profileName } = request;
  await settingsStore.ready();
  const previous = store.profiles.get(profileName);
  if (!previous) throw new ProfileReloadError('PROFILE_REMOVED', `Profile ${profileName} is not currently loaded.`);
  // A discovered endpoint stands in no file, so reading the files would report it as removed.
  const reloaded = isDiscoveredEndpoint(previous)
    ? await listLocalEndpoint(previous, request, signal)
    : await listAwsProfile(store, request, signal);
  // Nothing below waits, so this is the last point at which an abort can keep the old profile in
  // place.
  signal.throwIfAborted();
  // An empty list passes the first test, so the second half decides: no regions and no error is a
  // success, no regions with an error is a failure. With two of three regions failed, the reload
  // goes on to the merge.
  if (reloaded.regions.every(({ error }) => error) && (reloaded.regions.length > 0 || reloaded.error)) {
    throw new ProfileReloadError(
      'RELOAD_FAILED',
      `No regions could be refreshed for profile ${profileName}. Last known tables were kept.`,
    );
  }
  // The store is read again because the profile may have been replaced while the regions were
  // listed.
  const { profile, failedRegions } = mergeReloadedProfile(store.profiles.get(profileName) ?? previous, reloaded);
  store.profiles.set(profileName, profile);
  // The old timer was set for the replaced profile. A new one is needed only for SSO or MFA
  // sessions.
  clearRefreshInterval(store, profileName);
  if (profile.sso || profile.mfaSerial) temporaryCredentialsRefreshCron(store, profile);
  store.discovery.publishRegionLoadSummary(store.profiles.values());
  // Not awaited, so the result does not wait for the profiles that take their credentials from
  // this one.
  void resolveDependentProfiles(store, profile);
  return { profile, failedRegions };
}

/** Whether the profile was made for a local database that was found, and stands in no file. */
function isDiscoveredEndpoint({ name, localEndpoint, endpointUrl }: AwsProfile): boolean {
  // A profile from the files can have a local endpoint too, so the generated name has to match as
  // well.
  return localEndpoint === true && endpointUrl !== undefined && name === localEndpointName(endpointUrl);
}

function listLocalEndpoint(
  { endpointUrl = '', regions }: AwsProfile,
  { offlineConfig }: ReloadProfileRequest,
  signal: AbortSignal,
): Promise<AwsProfile> {
  // Regions named in the request win over those the profile has; an empty list counts as named.
  return createLocalEndpointProfile({
    endpoint: endpointUrl,
    regions: offlineConfig?.regions ?? regions.map(({ name }) => name),
    overrideAccessKey: offlineConfig?.overrideAccessKey,
    signal,
  });
}

async function listAwsProfile(
  store: ProfileStore,
  { profileName, mfaCode, offlineConfig }: ReloadProfileRequest,
  signal: AbortSignal,
): Promise<AwsProfile> {
  // All profiles are kept, since the HTTPS settings are applied from the whole set and the
  // credentials are resolved with it.
  const { profile, profiles } = await readIncludedProfile(profileName);
  // The user may have corrected what kept the profile from a trusted connection.
  await store.https.applyHttpsSettings(profiles);
  signal.throwIfAborted();
  if (profile.endpointUrl) {
    // This call does not get the signal, so an abort is noticed only by the check after it.
    const { ok } = await connectEndpointProfile(profile, offlineConfig?.overrideAccessKey);
    signal.throwIfAborted();
    if (!ok) {
      const message = `The local endpoint configured for profile ${profileName} is unavailable.`;
      throw new ProfileReloadError('RELOAD_FAILED', message);
    }
  } else {
    // Checked before the credentials, so that the user reads about the CA bundle and not about a
    // request that failed because of it.
    const caBundleError = store.https.caBundleErrorOf(profile);
    if (caBundleError) throw new ProfileReloadError('RELOAD_FAILED', caBundleError.message);
    await resolveReloadCredentials(profile, { profiles, mfaCode, signal });
    await validateReloadCredentials(profile, signal);
  }
  // The user may have enabled further regions.
  invalidateEnabledRegions(profileName);
  await loadProfileRegions(profile, {
    signal,
    onRegion: region => {
      // Failed regions are held back, because the merge may still put their last known tables in
      // their place.
      if (!region.error) store.send('REGION_RESULT', toRegionResult(profile, region));
    },
  });
  return profile;
}

async function readIncludedProfile(name: string): Promise<{ profile: AwsProfile; profiles: AwsProfile[] }> {
  const { profiles, discoverySucceeded } = readAwsProfiles(await configuredAwsFilePaths());
  const profile = profiles.find(candidate => candidate.name === name);
  // An incomplete reading cannot prove that the profile is gone. This plain error ends as
  // RELOAD_FAILED, which leaves the refresh timer running.
  if (!profile && !discoverySucceeded) throw new Error('the AWS files could not be read completely.');
  if (!profile) {
    const message = `Profile ${name} no longer exists in the configured AWS files.`;
    throw new ProfileReloadError('PROFILE_REMOVED', message);
  }
  const { includedProfiles } = await profilePreferencesStore.getPreferences();
  // Tested after the profile was found, so a removed profile is reported as removed and not as
  // excluded.
  if (profile.shouldSkip || !includedProfiles.includes(name)) {
    const message = `Profile ${name} is excluded in Sorvanta or AWS configuration. Include it in Settings before reloading.`;
    throw new ProfileReloadError('PROFILE_EXCLUDED', message);
  }
  return { profile, profiles };
}
