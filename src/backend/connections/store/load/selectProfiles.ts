import { endpointKeyOf } from '../../endpoints/normalizeEndpointUrl';
import type { AwsProfile } from '../../types';

export interface ProfileSelection {
  /** Those that the user wants to see. */
  selected: AwsProfile[];
  /** Further ones that these draw on, the nearest first. */
  dependencies: AwsProfile[];
}

export function selectProfiles(found: readonly AwsProfile[], includedProfiles: readonly string[]): ProfileSelection {
  const included = new Set(includedProfiles);
  const selected = withoutRepeatedEndpoints(found.filter(({ name, shouldSkip }) => !shouldSkip && included.has(name)));
  const needed = new Set(selected);
  // A set goes on to give what is added to it meanwhile.
  for (const { sourceProfile, includeProfile } of needed) {
    for (const name of [sourceProfile, includeProfile]) {
      const dependency = found.find(profile => profile.name === name);
      if (dependency) needed.add(dependency);
    }
  }
  return { selected, dependencies: [...needed].slice(selected.length) };
}

/** Two profiles for one database would show the same tables twice. */
function withoutRepeatedEndpoints(profiles: AwsProfile[]): AwsProfile[] {
  const endpoints = new Set<string>();
  return profiles.filter(({ endpointUrl }) => {
    const key = endpointUrl && endpointKeyOf(endpointUrl);
    if (!key) return true;
    const isNew = !endpoints.has(key);
    endpoints.add(key);
    return isNew;
  });
}
