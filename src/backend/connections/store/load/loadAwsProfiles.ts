import { setTimeout as sleep } from 'node:timers/promises';
import type { ProfileLoadErrorRecord } from '../../../../shared/protocol/connections';
import { crashReporter, profileLoadErrorToException } from '../../errors/crashReporter';
import type { DiscoveredProfiles } from '../../files/readAwsProfiles';
import { loadRegionsForProfiles } from '../../regions/loadRegionsForProfiles';
import { createSingleFlight } from '../../singleFlight';
import type { ProfileLoadRequest } from '../../summaries/handleProfilesRequest';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { describeProfileFailure } from '../profileResults';
import type { Latecomer } from './adoptLatecomer';
import { announceProfiles } from './announceProfiles';
import { selectProfiles } from './selectProfiles';
import { type ProfileValidation, validateProfile } from './validateProfile';

export interface LoadedProfiles {
  /** What the user sees, also those that failed or wait for the user. */
  loaded: AwsProfile[];
  /** Further ones that these draw on. */
  dependencies: AwsProfile[];
  latecomers: Latecomer[];
}

export interface AwsProfilesLoad {
  request: ProfileLoadRequest;
  found: DiscoveredProfiles;
  signal: AbortSignal;
}

export async function loadAwsProfiles(
  store: ProfileStore,
  { request, found, signal }: AwsProfilesLoad,
): Promise<LoadedProfiles> {
  const includedProfiles = await announceProfiles(store, found, request.includedProfiles);
  const { selected, dependencies } = selectProfiles(found.profiles, includedProfiles);
  const validation: ProfileValidation = {
    profiles: found.profiles,
    overrideAccessKey: request.overrideAccessKey,
    signal: AbortSignal.any([signal, AbortSignal.timeout(store.timeLimits.reload)]),
    singleFlight: createSingleFlight(),
  };
  const validations = selected
    .filter(profile => hasCertificates(store, profile))
    .map(profile => ({ profile, isReady: validateProfile(profile, validation) }));
  const tooLate = endOfPatience(validations, store.timeLimits.validation);
  const latecomers = await Promise.all(validations.map(started => finishValidation(store, started, tooLate)));
  const loaded = withoutRepeatedEndpoints(selected);
  const ready = loaded.filter(({ lazy, error }) => !lazy && !error);
  await loadRegionsForProfiles(ready, store.send, { fullScan: request.fullScan, signal });
  store.discovery.publishRegionLoads(loaded);
  return { loaded, dependencies, latecomers: latecomers.filter(latecomer => latecomer !== undefined) };
}

/** False when the certificates that the profile names for itself are missing, which it then says. */
function hasCertificates(store: ProfileStore, profile: AwsProfile): boolean {
  const error = store.https.caBundleErrorOf(profile);
  if (error) reportInvalidProfile(store, profile, error);
  return !error;
}

/**
 * Comes when the limit is over, or a quarter of it after AWS has accepted the first profile: the line is good then, and
 * that profile is not to wait for a slow one.
 */
function endOfPatience(validations: readonly Latecomer[], limitMs: number): Promise<'late'> {
  const wait = (milliseconds: number) => sleep(milliseconds, 'late' as const, { ref: false });
  const limit = wait(limitMs);
  const graces = validations.map(async ({ profile, isReady }) => {
    return (await isReady) && !profile.endpointUrl ? wait(limitMs / 4) : limit;
  });
  return Promise.any([limit, ...graces]);
}

/** Leaves the profile ready, failed or waiting for the user. One that takes too long waits, too, and is given back. */
async function finishValidation(
  store: ProfileStore,
  { profile, isReady }: Latecomer,
  tooLate: Promise<'late'>,
): Promise<Latecomer | undefined> {
  const { name: profileName } = profile;
  try {
    const outcome = await Promise.race([isReady, tooLate]);
    profile.lazy = outcome !== true;
    profile.authenticationRequired = profile.lazy;
    return outcome === 'late' ? { profile, isReady } : undefined;
  } catch (failure) {
    const operation = profile.sso && !profile.endpointUrl ? 'authenticate-sso' : 'validate-profile';
    reportInvalidProfile(store, profile, describeProfileFailure(store, { profileName, operation, failure }));
    return undefined;
  }
}

function reportInvalidProfile(store: ProfileStore, profile: AwsProfile, error: ProfileLoadErrorRecord): void {
  profile.error = error;
  if (error.category === 'unknown') {
    crashReporter.captureException(profileLoadErrorToException(error), { extra: { profileLoadError: error } });
  }
  store.send('PROFILE_INVALID', { name: profile.name, error });
}

/** Two profiles for one database would show the same tables twice. */
function withoutRepeatedEndpoints(profiles: AwsProfile[]): AwsProfile[] {
  const endpoints = new Set<string>();
  return profiles.filter(({ endpointUrl, localEndpoint }) => {
    if (!endpointUrl || !localEndpoint) return true;
    const isNew = !endpoints.has(endpointUrl);
    endpoints.add(endpointUrl);
    return isNew;
  });
}
