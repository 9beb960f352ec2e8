import type { AwsProfile } from '../../types';

/** Name of the profile whose credentials this one builds on; nothing for one that gets its own. */
export function sourceNameOf({ sourceProfile, sso, credentialProcess }: AwsProfile): string | undefined {
  return sso || credentialProcess ? undefined : sourceProfile;
}

/** The profile by whose single sign-on this one gets its credentials: itself, or the nearest that it draws on. */
export function ssoSourceOf(profile: AwsProfile, profiles: ReadonlyMap<string, AwsProfile>): AwsProfile | undefined {
  return findAlongSources(profile, profiles, ({ sso }) => sso !== undefined);
}

/** The profile itself, or the nearest one that it draws on, for which the condition holds. */
export function findAlongSources(
  profile: AwsProfile,
  profiles: ReadonlyMap<string, AwsProfile>,
  condition: (candidate: AwsProfile) => boolean,
): AwsProfile | undefined {
  const visited = new Set<AwsProfile>();
  let current: AwsProfile | undefined = profile;
  while (current && !visited.has(current)) {
    if (condition(current)) return current;
    visited.add(current);
    current = profiles.get(sourceNameOf(current) ?? '');
  }
  return undefined;
}
