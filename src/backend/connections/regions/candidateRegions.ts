import { DEFAULT_REGION, partitionRegions, userExcludedRegions } from '../../../shared/text/awsRegions';
import { settingsStore } from '../settings/settingsStore';
import type { AwsProfile } from '../types';

/** The regions of a profile by its own settings: those it names, or all that its account could have. */
export function configuredRegions({ customRegions = [], defaultRegion, endpointUrl }: AwsProfile): string[] {
  const named = customRegions.map(region => region.trim()).filter(Boolean);
  if (named.length > 0) return named;
  return endpointUrl ? [defaultRegion || DEFAULT_REGION] : partitionRegions(defaultRegion);
}

/** Those of the regions that the user has not excluded; the default one comes first. */
export async function candidateRegions(
  profile: AwsProfile,
  regions: readonly string[] = configuredRegions(profile),
): Promise<string[]> {
  const excluded = userExcludedRegions(await settingsStore.getItem('excludedRegions'));
  const candidates = new Set(regions.filter(region => !excluded.includes(region)));
  const { defaultRegion } = profile;
  return defaultRegion && candidates.has(defaultRegion)
    ? [...new Set([defaultRegion, ...candidates])]
    : [...candidates];
}

/** The region whose tables the user sees first. */
export function firstRegionOf(profile: AwsProfile, candidates: readonly string[]): string | undefined {
  const region = profile.defaultRegion || DEFAULT_REGION;
  return candidates.includes(region) ? region : candidates[0];
}
