import { toProfileLoadError } from '../errors/toProfileLoadError';
import type { AwsProfile, ProfileRegion } from '../types';

/** Whether the tables of the region can be worked with. */
export function isUsableRegion({ error, stale, tables }: ProfileRegion): boolean {
  return !error || (stale === true && tables.length > 0);
}

/** A region with tables of these names. */
export function listedRegion(name: string, tables: string[]): ProfileRegion {
  return { name, tables, ...(tables.length === 0 && { empty: true }) };
}

export function failedRegion(profile: AwsProfile, name: string, failure: unknown): ProfileRegion {
  const error = toProfileLoadError(failure, { profile: profile.name, region: name, operation: 'load-region' });
  return { name, tables: [], error };
}

/** The region with the tables that it had before it could not be listed again. */
export function staleRegion(known: ProfileRegion, error: ProfileRegion['error']): ProfileRegion {
  const staleReason = `Could not refresh region ${known.name}; showing last known tables.`;
  return { ...known, error, stale: true, staleReason };
}

/** Puts the region in the place of the one with its name, or behind the others. */
export function upsertRegion(profile: AwsProfile, region: ProfileRegion): void {
  const index = profile.regions.findIndex(({ name }) => name === region.name);
  if (index < 0) profile.regions.push(region);
  else profile.regions[index] = region;
}
