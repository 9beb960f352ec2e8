import type { AwsProfile, ProfileRegion } from '../types';
import { candidateRegions } from './candidateRegions';
import { splitOptInRegions } from './enabledRegions';

export interface RegionSelection {
  /** In the order in which they should be listed. */
  toList: string[];
  /** As the user sees them: the account has not enabled these. */
  disabled: ProfileRegion[];
}

/** Sorts out which of the regions can be listed; all of the profile by default. The user's exclusions are left out. */
export async function selectRegions(profile: AwsProfile, regions?: readonly string[]): Promise<RegionSelection> {
  const { scan, disabled } = await splitOptInRegions(profile, await candidateRegions(profile, regions));
  return { toList: scan, disabled: disabled.map(name => ({ name, tables: [], empty: true, disabled: true })) };
}
