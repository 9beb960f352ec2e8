/*
 * Looks up a profile by its exact name and throws when there is none, so callers get a profile or
 * stop.
 */
import type { ProfileStore } from '../../connections/store/ProfileStore';
import type { AwsProfile } from '../../connections/types';

export type ProfileFinder = Pick<ProfileStore, 'profiles'>;

/** Fails with a sentence for the user. */
export function findProfile({ profiles }: ProfileFinder, name: string): AwsProfile {
  const profile = profiles.get(name);
  if (!profile) throw new Error(`Profile ${name} not found.`);
  return profile;
}
