import { setTimeout as sleepFor } from 'node:timers/promises';
import { parseTablePath } from '../../../shared/text/tablePath';
import type { ProfileStore } from '../../connections/store/ProfileStore';

/** Until a profile is looked at again that is still connecting, or that waits for the user to sign in. */
const PROFILE_PAUSE_MS = 2_000;
/** Until a region is listed again that could not be listed. */
const REGION_PAUSE_MS = 30_000;

export type RegionStore = Pick<ProfileStore, 'profiles' | 'loadRegion'>;

export interface TableWait {
  signal: AbortSignal;
  /** How long the profile may take; 0 looks only once. */
  patienceMs: number;
  sleep?: (milliseconds: number, value: undefined, options: { signal: AbortSignal }) => Promise<unknown>;
  now?: () => number;
}

/**
 * Has the region of a table listed, in which nobody may have looked since the program began. Fails with the reason when
 * that is not possible; whether the table is there remains to be seen.
 */
export async function waitForTable(
  store: RegionStore,
  tablePath: string,
  { signal, patienceMs, sleep = sleepFor, now = Date.now }: TableWait,
): Promise<void> {
  const { profileName, region: name, tableName } = parseTablePath(tablePath);
  const deadline = now() + patienceMs;
  for (;;) {
    const isLastLook = now() >= deadline;
    const profile = store.profiles.get(profileName);
    if (profile?.regions.some(region => region.name === name && region.tables.includes(tableName))) return;
    // The page hears of each listing, so there is none that cannot work, except for its reason.
    const canList = profile && (!profile.status || isLastLook);
    // A list without the table may be older than the table.
    const region = canList ? await store.loadRegion(profileName, name, { force: true }) : undefined;
    if (region && !region.error) return;
    if (isLastLook && region?.error) throw new Error(region.error.message);
    if (isLastLook) return;
    await sleep(region ? REGION_PAUSE_MS : PROFILE_PAUSE_MS, undefined, { signal });
  }
}
