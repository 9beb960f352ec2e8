import type { RegionRecord } from '../../../state/tabs';
import { useStateOf } from '../useStateOf';

interface DrawnRegionsOptions {
  profileName: string;
  /** The one that the profile itself names. */
  homeRegion: string;
  regions: RegionRecord[];
  isInUse: boolean;
}

/**
 * The regions that have a row in the tree. One that fails or turns out empty leaves it, but not while regions load or
 * somebody is at the list: the rows below would move under the pointer, and the focus could get lost.
 */
export function useDrawnRegions({ profileName, homeRegion, regions, isInUse }: DrawnRegionsOptions): RegionRecord[] {
  const [held, hold] = useStateOf<ReadonlySet<string>>(profileName, () => new Set());
  const isHolding = isInUse || regions.some(({ loading }) => loading);
  // Among regions that are not loaded yet it would seem to be missing.
  const isHomeShown = regions.some(({ pending }) => pending);
  const drawn = regions.filter(region => {
    if (belongsToTree(region, homeRegion) || (isHolding && held.has(region.name))) return true;
    return isHomeShown && region.name === homeRegion;
  });
  if (drawn.length !== held.size || drawn.some(({ name }) => !held.has(name))) {
    hold(new Set(drawn.map(({ name }) => name)));
  }
  return drawn;
}

/** Without tables a region is only worth a row as long as that may change. The home region keeps it to say why. */
export function belongsToTree(region: RegionRecord, homeRegion: string): boolean {
  const { name, tables, error, stale, disabled, pending, loading, cached } = region;
  if (disabled || (error && !stale)) return name === homeRegion;
  return tables.length > 0 || Boolean(pending || loading || cached);
}
