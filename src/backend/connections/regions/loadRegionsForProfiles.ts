import type { SendFunction } from '../../../shared/protocol/messaging';
import { logger } from '../../logging/logger';
import { toProfileSummary } from '../summaries/toProfileSummary';
import type { AwsProfile } from '../types';
import { candidateRegions, firstRegionOf } from './candidateRegions';
import { isLazyRegionLoadingEnabled, loadWarmRegions, prepareLazyRegions, type RegionLoadOptions } from './lazyRegions';
import { loadProfileRegions } from './loadProfileRegions';
import { recordFailure } from './recordFailure';

/**
 * Gives each profile its regions. Done as soon as every profile has the tables that its user sees first; the other
 * regions follow by event. What goes wrong becomes the error of a region or of the profile.
 */
export async function loadRegionsForProfiles(
  profiles: readonly AwsProfile[],
  send: SendFunction,
  options: RegionLoadOptions = {},
): Promise<void> {
  const loadFirstRegion = (await isLazyRegionLoadingEnabled()) ? startLazily : startWithAllRegions;
  const remainders = await Promise.all(
    profiles.map(async profile => {
      const loadRemainder = await loadFirstRegion(profile, send, options);
      send('PROFILE_LOADED', profile.name);
      return loadRemainder;
    }),
  );
  void Promise.all(remainders.map(loadRemainder => loadRemainder())).catch(error => {
    if (!options.signal?.aborted) logger.error('Background region discovery failed', error);
  });
}

/** Gives the work that is left when the first region is there. */
type FirstPass = (profile: AwsProfile, send: SendFunction, options: RegionLoadOptions) => Promise<() => Promise<void>>;

const startLazily: FirstPass = async (profile, send, options) => {
  const plan = await prepareLazyRegions(profile, options);
  return () => loadWarmRegions(plan, send, options.signal);
};

const startWithAllRegions: FirstPass = async (profile, send, { signal }) => {
  let others: string[] = [];
  await recordFailure(profile, signal, async () => {
    const candidates = await candidateRegions(profile);
    const first = firstRegionOf(profile, candidates);
    others = candidates.filter(region => region !== first);
    if (first) await loadProfileRegions(profile, { regions: [first], isFirst: true, signal });
  });
  return async () => {
    if (others.length === 0) return;
    await loadProfileRegions(profile, { regions: others, signal });
    send('PROFILE_RESULT', toProfileSummary(profile));
  };
};
