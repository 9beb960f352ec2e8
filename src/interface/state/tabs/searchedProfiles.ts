import { getSetting } from '../../utils/SettingsProvider';
import type { ProfileRecord, TabsState } from './types';

const known = new WeakMap<ProfileRecord[], Pick<TabsState, 'profiles' | 'excludedRegions'>>();

/** The profiles without the regions that the user excluded: every list of tables shows these. */
export function getSearchedProfiles({ profiles, excludedRegions }: TabsState): ProfileRecord[] {
  const last = known.get(profiles);
  if (last && last.excludedRegions === excludedRegions) return last.profiles;
  const names = new Set(readExcludedRegions(excludedRegions));
  const searched = names.size > 0 ? profiles.map(profile => withoutRegions(profile, names)) : profiles;
  known.set(profiles, { profiles: searched, excludedRegions });
  return searched;
}

/** The names of the regions that the user excluded. They may be stored without having changed in this window. */
export function readExcludedRegions(changed: TabsState['excludedRegions']): string[] {
  return changed ?? getSetting('excludedRegions');
}

function withoutRegions(profile: ProfileRecord, names: ReadonlySet<string>): ProfileRecord {
  const regions = profile.regions.filter(({ name }) => !names.has(name));
  return regions.length === profile.regions.length ? profile : { ...profile, regions };
}
