import type { AwsProfile, ProfileRegion } from '../types';

/** Puts the region in the place of the one with its name, or behind the others. */
export function upsertRegion(profile: AwsProfile, region: ProfileRegion): void {
  const index = profile.regions.findIndex(({ name }) => name === region.name);
  if (index < 0) profile.regions.push(region);
  else profile.regions[index] = region;
}

/** Whether the tables of the region can be worked with. */
export function isUsableRegion({ error, stale, tables }: ProfileRegion): boolean {
  return !error || (stale === true && tables.length > 0);
}

/** The tables that were known before when the new listing failed: old ones are better than none. */
export function keepKnownTables(known: ProfileRegion | undefined, listed: ProfileRegion): ProfileRegion {
  if (!listed.error || !known?.tables.length) return listed;
  const staleReason = `Could not refresh region ${known.name}; showing last known tables.`;
  return { ...known, error: listed.error, stale: true, staleReason };
}
