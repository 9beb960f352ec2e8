import type { SendFunction } from '../../../shared/protocol/messaging';
import { logger } from '../../logging/logger';
import { settingsStore } from '../settings/settingsStore';
import { toRegionResult } from '../summaries/toProfileSummary';
import type { AwsProfile } from '../types';
import { readCachedRegion } from './cachedRegions';
import { candidateRegions, firstRegionOf } from './candidateRegions';
import { loadProfileRegions } from './loadProfileRegions';
import { readOpenedRegions } from './openedRegions';
import { isEndpointProfile, profileKeyOf } from './profileKey';
import { recordFailure } from './recordFailure';

export interface RegionLoadOptions {
  /** Lists every region, not only those that the user works with. */
  fullScan?: boolean | undefined;
  /** Ends the listing, also what goes on in the background. */
  signal?: AbortSignal | undefined;
}

export interface LazyRegionPlan {
  profile: AwsProfile;
  /** What to list while the user already works. Further regions are listed when the user opens them. */
  warmSet: string[];
}

/** Whether regions are listed only when they are needed, as they are unless the user wants all at once. */
export async function isLazyRegionLoadingEnabled(): Promise<boolean> {
  try {
    return (await settingsStore.getItem('lazyRegionLoading')) !== false;
  } catch (error) {
    logger.warn('Failed to read the lazy region loading setting', error);
    return true;
  }
}

/**
 * Shows every region at once, with the tables that are remembered, and lists the first one when its are not. What goes
 * wrong becomes the profile's error.
 */
export async function prepareLazyRegions(
  profile: AwsProfile,
  { fullScan = false, signal }: RegionLoadOptions = {},
): Promise<LazyRegionPlan> {
  let warmSet: string[] = [];
  await recordFailure(profile, signal, async () => {
    const candidates = await candidateRegions(profile);
    profile.regions = await Promise.all(candidates.map(region => readCachedRegion(profile, region)));
    const cached = profile.regions.filter(region => region.cached).map(({ name }) => name);
    const first = firstRegionOf(profile, candidates);
    if (!first) return;
    const opened = await readOpenedRegions(profileKeyOf(profile));
    const inUse = [...new Set([first, ...opened, ...cached])].filter(region => candidates.includes(region));
    warmSet = fullScan || isEndpointProfile(profile) ? candidates : inUse;
    if (cached.includes(first)) return;
    warmSet = warmSet.filter(region => region !== first);
    await loadProfileRegions(profile, { regions: [first], isFirst: true, signal });
  });
  return { profile, warmSet };
}

/** Lists the warm set and sends each region as soon as it is there. */
export async function loadWarmRegions(
  { profile, warmSet }: LazyRegionPlan,
  send: SendFunction,
  signal?: AbortSignal,
): Promise<void> {
  if (profile.error || warmSet.length === 0) return;
  const onRegion = (region: AwsProfile['regions'][number]) => send('REGION_RESULT', toRegionResult(profile, region));
  await loadProfileRegions(profile, { regions: warmSet, signal, onRegion });
}
