import pLimit from 'p-limit';
import type { AwsProfile, ProfileRegion } from '../types';
import { adoptRegion } from './adoptRegion';
import { listRegionTables } from './listRegionTables';
import { recordFailure } from './recordFailure';
import { selectRegions } from './selectRegions';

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
    const { toList, disabled } = await selectRegions(profile, regions);
    const skipped = disabled.map(region => adopt(profile, region, pass));
    const limit = isFirst ? firstListings : furtherListings;
    const listed = await limit.map(toList, async name => adopt(profile, await listRegion(profile, name, signal), pass));
    if (!regions) profile.regions = [...listed, ...skipped];
    profile.performance = Math.round(performance.now() - start);
  });
}

/** Once more with other keys when AWS refuses the present ones, if there are others without the user. */
async function listRegion(profile: AwsProfile, name: string, signal: AbortSignal | undefined): Promise<ProfileRegion> {
  const { credentials } = profile;
  const keyId = credentials?.accessKeyId;
  const region = await listRegionTables(profile, name, { signal });
  if (region.error?.code !== 'AWS_CREDENTIALS_EXPIRED') return region;
  const isRenewed = await credentials?.renewAfterRefusal(keyId).catch(() => false);
  return isRenewed ? listRegionTables(profile, name, { signal }) : region;
}

function adopt(profile: AwsProfile, listed: ProfileRegion, { signal, onRegion }: RegionPass): ProfileRegion {
  signal?.throwIfAborted();
  const region = adoptRegion(profile, listed);
  onRegion?.(region);
  return region;
}
