import type { ProfileReference, RegionSummary } from './profiles';

export interface RegionTablesRequest extends ProfileReference {
  region: string;
  /** Lists the tables again even when they are already known. */
  force?: boolean | undefined;
}

export interface RegionResult extends ProfileReference {
  region: RegionSummary;
}

export interface OpenedRegions {
  profileKey: string;
  regions: string[];
}
