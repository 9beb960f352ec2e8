/*
 * Words the notices about regions that failed to load or are not enabled. A long list is sorted
 * and cut for display while the full list goes along beside it; the other texts need only the
 * count or a single name.
 */
import { countOf } from '../../../../shared/text/countOf';

const SHOWN_NAMES = 6;

export interface RegionListSummary {
  text: string;
  /** Every name. */
  full: string;
  truncated: boolean;
}

/** Names the regions, in alphabetical order and only the first of many. */
export function summarizeRegionList(names: readonly string[], max = SHOWN_NAMES): RegionListSummary {
  const sorted = sortNames(names);
  const full = sorted.join(', ');
  if (sorted.length <= max) return { text: full, full, truncated: false };
  // With the default of 6, eight names give the first six and "and 2 more".
  return { text: `${sorted.slice(0, max).join(', ')} and ${sorted.length - max} more`, full, truncated: true };
}

export function regionErrorTitle(names: readonly string[]): string {
  return names.length === 1 ? `${names[0]} could not be loaded` : `${names.length} regions could not be loaded`;
}

export function disabledRegionsText(names: readonly string[]): string {
  return `${countOf(names.length, 'region')} not enabled in this account (hidden)`;
}

export function sortNames(names: readonly string[]): string[] {
  // `toSorted` returns a new array, so the caller's list keeps its order.
  return names.toSorted((a, b) => a.localeCompare(b));
}
