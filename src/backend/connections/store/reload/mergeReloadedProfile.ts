/*
 * Builds the profile that takes the place of a loaded one after a reload, as a new object. If only
 * eu-west-2 fails out of three regions, the list keeps its length and order, and failedRegions is
 * ['eu-west-2'].
 */
import { isUsableRegion, staleRegion } from '../../regions/profileRegions';
import type { AwsProfile, ProfileRegion } from '../../types';

/** The reloaded profile, with the last known tables in the place of regions that could not be listed again. */
export function mergeReloadedProfile(
  previous: AwsProfile,
  reloaded: AwsProfile,
): { profile: AwsProfile; failedRegions: string[] } {
  const failedRegions = reloaded.regions.filter(({ error }) => error).map(({ name }) => name);
  const regions = reloaded.regions.map(region => (region.error ? lastKnownRegion(previous, region) : region));
  const stale = failedRegions.length > 0;
  const staleReason = stale ? `Some regions could not be refreshed: ${failedRegions.join(', ')}.` : undefined;
  return { profile: { ...reloaded, regions, stale, staleReason }, failedRegions };
}

function lastKnownRegion(previous: AwsProfile, failed: ProfileRegion): ProfileRegion {
  const known = previous.regions.find(({ name }) => name === failed.name);
  // Without usable tables from before there is nothing to fall back on, so the region keeps its
  // error.
  if (!known || known.pending || !isUsableRegion(known)) return { ...failed, stale: true };
  return staleRegion(known, failed.error);
}
