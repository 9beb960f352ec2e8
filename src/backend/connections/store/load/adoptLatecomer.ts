import type { AwsProfile } from '../../types';
import type { ProfileStore } from '../ProfileStore';
import { describeProfileFailure, sendProfileResult } from '../profileResults';
import { adoptCredentials } from '../sessions/adoptCredentials';

/** A profile whose credentials were not there yet when all others were. */
export interface Latecomer {
  profile: AwsProfile;
  /** False when the profile turns out to need the user. */
  isReady: Promise<boolean>;
}

/** Shows the tables of the profile as soon as it has credentials, or why it has none. */
export async function adoptLatecomer(store: ProfileStore, { profile, isReady }: Latecomer): Promise<void> {
  const work = { profileName: profile.name, operation: 'validate-profile' } as const;
  try {
    if (await isReady) await adoptCredentials(store, { ...work, credentials: profile.credentials });
  } catch (failure) {
    if (store.profiles.get(profile.name) !== profile || store.signal.aborted) return;
    profile.error = describeProfileFailure(store, { ...work, failure });
    sendProfileResult(store, profile);
  }
}
