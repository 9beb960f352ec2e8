import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { sendProfileResult } from '../profileResults';
import { keepSignedIn } from '../sessions/refreshTimers';
import type { ProfileLoads } from './startAwsProfiles';

/** Shows what was still loading when the user could begin with the other profiles. */
export async function adoptLatecomers(store: ProfileStore, load: ProfileLoads[number]): Promise<void> {
  const { signal } = store;
  const profiles = await load;
  if (signal.aborted) return;
  for (const profile of profiles.filter(latecomer => isCurrent(store, latecomer))) {
    store.profiles.set(profile.name, profile);
    keepSignedIn(store, profile);
    sendProfileResult(store, profile);
  }
  store.discovery.publishRegionLoadSummary(store.profiles.values());
}

/** The user may have loaded the profile once more in the meantime. */
function isCurrent({ profiles }: ProfileStore, profile: AwsProfile): boolean {
  return (profiles.get(profile.name) ?? profile) === profile;
}
