/*
 * Fills the failed regions of a reloaded profile from its previous state and writes the result
 * into the reloaded object itself. Regions keep their place in the list, and one failure is enough
 * to mark the whole profile stale.
 */
import { isUsableRegion } from '../../regions/profileRegions';
import type { AwsProfile, ProfileRegion } from '../../types';
import { renewTables } from '../renewTables';

/** Puts the last known tables of the profile in the place of regions that could not be listed again. Gives those. */
export function keepKnownRegions(reloaded: AwsProfile, previous: AwsProfile): string[] {
  const failedRegions = reloaded.regions.filter(({ error }) => error).map(({ name }) => name);
  reloaded.regions = reloaded.regions.map(region =>
    region.error ? keepKnownRegion(reloaded, previous, region) : region,
  );
  reloaded.stale = failedRegions.length > 0;
  reloaded.staleReason = reloaded.stale
    ? `Some regions could not be refreshed: ${failedRegions.join(', ')}.`
    : undefined;
  return failedRegions;
}

function keepKnownRegion(profile: AwsProfile, previous: AwsProfile, failed: ProfileRegion): ProfileRegion {
  const known = previous.regions.find(({ name }) => name === failed.name);
  if (!known || known.pending || !isUsableRegion(known)) return { ...failed, stale: true };
  const staleReason = `Could not refresh region ${known.name}; showing last known tables.`;
  // The tables are rebuilt for the reloaded profile so that they sign with its credentials. The
  // error stays, so the region still counts as failed.
  return { ...renewTables(profile, known), error: failed.error, stale: true, staleReason };
}
