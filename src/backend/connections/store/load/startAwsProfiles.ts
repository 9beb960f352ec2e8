import type { DiscoveredProfiles } from '../../files/readAwsProfiles';
import { createSingleFlight } from '../../singleFlight';
import type { ProfileLoadRequest } from '../../summaries/handleProfilesRequest';
import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { keepMfaSessions } from '../sessions/keepMfaSessions';
import { announceProfiles } from './announceProfiles';
import { connectProfile } from './connectProfile';
import { selectProfiles } from './selectProfiles';

/** Each load gives what it has made ready. None fails: what is wrong with a profile stands in the profile. */
export type ProfileLoads = readonly Promise<readonly AwsProfile[]>[];

export interface StartedProfiles {
  /** What the user sees. Each is "connecting" until its load ends. */
  selected: AwsProfile[];
  /** Further ones that these draw on. */
  dependencies: AwsProfile[];
  loads: ProfileLoads;
}

export interface AwsProfilesLoad {
  request: ProfileLoadRequest;
  found: DiscoveredProfiles;
  signal: AbortSignal;
}

export async function startAwsProfiles(
  store: ProfileStore,
  { request, found, signal }: AwsProfilesLoad,
): Promise<StartedProfiles> {
  const includedProfiles = await announceProfiles(store, found, request.includedProfiles);
  const { selected, dependencies } = selectProfiles(found.profiles, includedProfiles);
  const validation = {
    profiles: found.profiles,
    authenticated: keepMfaSessions(store.profiles, found.profiles),
    overrideAccessKey: request.overrideAccessKey,
    signal: AbortSignal.any([signal, AbortSignal.timeout(store.timeLimits.reload)]),
    singleFlight: createSingleFlight(),
  };
  const loads = selected.map(async profile => {
    await connectProfile(store, profile, { validation, fullScan: request.fullScan, signal });
    return [profile];
  });
  return { selected, dependencies, loads };
}
