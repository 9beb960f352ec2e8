import type { ProfileReference, RegionSummary } from './profiles';

export interface RegionTablesRequest extends ProfileReference {
  region: string;
  /** Lists the tables again even when they are already known. */
  force?: boolean | undefined;
}

export interface RegionResult extends ProfileReference {
  region: RegionSummary;
}

/** What the user has just changed. The rest of the list belongs to other pages as well. */
export interface ExcludedRegionsChange {
  added: readonly string[];
  removed: readonly string[];
}

export interface OpenedRegions {
  profileKey: string;
  regions: string[];
}
