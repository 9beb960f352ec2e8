import { platform } from '../../platform';
import { findNamed, putInPlace } from './namedRecords';
import { requestRegionTables } from './regionTables';
import type { ProfileRecord } from './types';

/** Asks for the tables of the region and marks it in the list of profiles. */
export function markRegionLoading(
  profiles: ProfileRecord[],
  profileName: string,
  regionName: string,
  force?: boolean,
): ProfileRecord[] {
  requestRegionTables(platform.channelClient, profileName, regionName, force);
  const profile = findNamed(profiles, profileName);
  if (!profile) return profiles;
  const region = findNamed(profile.regions, regionName) ?? { name: regionName, tables: [], pending: true };
  return putInPlace(profiles, { ...profile, regions: putInPlace(profile.regions, { ...region, loading: true }) });
}
