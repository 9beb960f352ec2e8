import type { AwsProfile, ProfileRegion } from '../types';
import { isEndpointProfile, profileKeyOf } from './profileKey';
import { listedRegion } from './profileRegions';
import { tableListCache } from './TableListCache';

/** Remembers the tables of a region that was listed. Those of local databases are never remembered. */
export function cacheRegionTables(profile: AwsProfile, { name, tables, error, disabled }: ProfileRegion): void {
  if (error || disabled || isEndpointProfile(profile)) return;
  void tableListCache.set(profileKeyOf(profile), name, tables);
}

/** The region as it was listed last, or one whose tables are still to come. */
export async function readCachedRegion(profile: AwsProfile, region: string): Promise<ProfileRegion> {
  const cached = isEndpointProfile(profile) ? undefined : await tableListCache.get(profileKeyOf(profile), region);
  if (!cached) return { name: region, tables: [], pending: true };
  return { ...listedRegion(region, cached.tables), cached: true, listedAt: cached.listedAt };
}
