import type { AwsProfile, ProfileRegion } from '../types';
import { cacheRegionTables } from './cachedRegions';
import { staleRegion, upsertRegion } from './profileRegions';

/**
 * Gives the profile a region that was just listed, and remembers its tables for the next start. When the listing failed,
 * the tables that were known before stay: old ones are better than none. Returns what the profile has now.
 */
export function adoptRegion(profile: AwsProfile, listed: ProfileRegion): ProfileRegion {
  const known = profile.regions.find(({ name }) => name === listed.name);
  const region = listed.error && known?.tables.length ? staleRegion(known, listed.error) : listed;
  upsertRegion(profile, region);
  cacheRegionTables(profile, region);
  return region;
}
