import type { RegionRecord } from '../../../state/tabs';
import { useStateOf } from '../useStateOf';

/**
 * The regions that have a row in the tree. One that fails or turns out empty leaves it, but not while regions load or
 * somebody is at the list: the rows below would move under the pointer, and the focus could get lost.
 */
export function useDrawnRegions(profileName: string, regions: RegionRecord[], isInUse: boolean): RegionRecord[] {
  const [held, hold] = useStateOf<ReadonlySet<string>>(profileName, () => new Set());
  const isHolding = isInUse || regions.some(({ loading }) => loading);
  const drawn = regions.filter(region => belongsToTree(region) || (isHolding && held.has(region.name)));
  if (drawn.length !== held.size || drawn.some(({ name }) => !held.has(name))) {
    hold(new Set(drawn.map(({ name }) => name)));
  }
  return drawn;
}

/** Without tables a region is only worth a row as long as that may change. */
export function belongsToTree({ tables, error, stale, disabled, pending, loading, cached }: RegionRecord): boolean {
  if (disabled || (error && !stale)) return false;
  return tables.length > 0 || Boolean(pending || loading || cached);
}
