/*
 * Counts how the regions of all given profiles ended and collects the profiles whose credentials
 * failed. outcomeOf assigns a region to at most one count, named by the summary's own keys, and
 * summarizeRegionLoads adds it up.
 */
import type { ProfileLoadErrorCode } from '../../../shared/protocol/connections';
import type { AwsProfile, ProfileRegion } from '../types';

/** How the listing of regions ended, counted over all profiles. */
export interface RegionLoadSummary {
  loadedRegions: number;
  disabledRegions: number;
  stsDisabledRegions: number;
  credentialFailures: number;
  otherFailures: number;
  /**
   * Each name once, in the order in which the profiles first failed.
   */
  credentialFailureProfiles: string[];
}

/**
 * Derived from the summary, so that an outcome can serve directly as the key of its count.
 */
type RegionOutcome = Exclude<keyof RegionLoadSummary, 'credentialFailureProfiles'>;

export function summarizeRegionLoads(profiles: Iterable<AwsProfile>): RegionLoadSummary {
  const counts = {
    loadedRegions: 0,
    disabledRegions: 0,
    stsDisabledRegions: 0,
    credentialFailures: 0,
    otherFailures: 0,
  };
  const credentialFailureProfiles = new Set<string>();
  for (const { name, regions } of profiles) {
    for (const region of regions) {
      const outcome = outcomeOf(region);
      // A pending region has no outcome yet and is not counted.
      if (outcome) counts[outcome] += 1;
      if (outcome === 'credentialFailures') credentialFailureProfiles.add(name);
    }
  }
  return { ...counts, credentialFailureProfiles: [...credentialFailureProfiles] };
}

/**
 * Codes with a count of their own. They are looked up before the category, which would put them
 * elsewhere.
 */
const OUTCOME_OF_CODE: Partial<Record<ProfileLoadErrorCode, RegionOutcome>> = {
  AWS_STS_REGION_DISABLED: 'stsDisabledRegions',
  AWS_REGION_DISABLED: 'disabledRegions',
};

/**
 * The order matters: a disabled region counts as disabled even if it also has an error, and a
 * pending one must be sorted out before the lack of an error is taken as loaded.
 */
function outcomeOf({ disabled, pending, error }: ProfileRegion): RegionOutcome | undefined {
  if (disabled) return 'disabledRegions';
  if (pending) return undefined;
  if (!error) return 'loadedRegions';
  return OUTCOME_OF_CODE[error.code] ?? (error.category === 'credentials' ? 'credentialFailures' : 'otherFailures');
}
