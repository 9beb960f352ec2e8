import { setTimeout as sleep } from 'node:timers/promises';
import type { StoreTimeLimits } from '../../timeLimits';
import type { ProfileLoads } from './startAwsProfiles';

/** Resolves when the loads have given something to work with or are all over, but never later than the limit. */
export async function waitForFirstTables(loads: ProfileLoads, { opening, grace }: StoreTimeLimits): Promise<void> {
  const wait = (milliseconds: number) => sleep(milliseconds, undefined, { ref: false });
  const limit = wait(opening);
  const graces = loads.map(async load => {
    const isReady = (await load).some(({ status, error }) => !status && !error);
    await (isReady ? wait(grace) : limit);
  });
  await Promise.race([Promise.all(loads), limit, ...graces]);
}
