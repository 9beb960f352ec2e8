import pLimit from 'p-limit';
import type { AwsProfile, ProfileRegion } from '../types';
import { cacheRegionTables } from './cachedRegions';
import { candidateRegions } from './candidateRegions';
import { splitOptInRegions } from './enabledRegions';
import { listRegionTables } from './listRegionTables';
import { keepKnownTables, upsertRegion } from './profileRegions';
import { recordFailure } from './recordFailure';

/** Shared by all profiles. What the user waits for has places of its own. */
const firstListings = pLimit(24);
const furtherListings = pLimit(12);

export interface RegionPass {
  /** Lists only these and leaves the profile's other regions alone. By default all take the place of the old ones. */
  regions?: readonly string[];
  /** Whether the user waits for the result. */
  isFirst?: boolean;
  /** Ends the pass, which then fails with the signal's reason. */
  signal?: AbortSignal | undefined;
  /** Called with each region as soon as the profile has it. */
  onRegion?: (region: ProfileRegion) => void;
}

/**
 * Lists the tables of a profile's regions. A region that fails keeps the tables it had; when nothing can be listed at
 * all, the profile gets the error.
 */
export async function loadProfileRegions(profile: AwsProfile, pass: RegionPass = {}): Promise<void> {
  const { regions, isFirst = false, signal } = pass;
  const start = performance.now();
  await recordFailure(profile, signal, async () => {
    const { scan, disabled } = await splitOptInRegions(profile, await candidateRegions(profile, regions));
    const skipped = disabled.map(name => adopt(profile, { name, tables: [], empty: true, disabled: true }, pass));
    const limit = isFirst ? firstListings : furtherListings;
    const listed = await limit.map(scan, async name =>
      adopt(profile, await listRegionTables(profile, name, { signal }), pass),
    );
    if (!regions) profile.regions = [...listed, ...skipped];
    profile.performance = Math.round(performance.now() - start);
  });
}

function adopt(profile: AwsProfile, listed: ProfileRegion, { signal, onRegion }: RegionPass): ProfileRegion {
  signal?.throwIfAborted();
  const known = profile.regions.find(({ name }) => name === listed.name);
  const region = keepKnownTables(known, listed);
  upsertRegion(profile, region);
  cacheRegionTables(profile, region);
  onRegion?.(region);
  return region;
}
