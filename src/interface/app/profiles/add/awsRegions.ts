import { AWS_PARTITIONS, isOptInRegion } from '../../../../shared/text/awsRegions';

/** The regions that a choice of regions offers. */
export const AWS_REGIONS: readonly string[] = [...AWS_PARTITIONS.aws, ...AWS_PARTITIONS['aws-us-gov']];

/** Marks a region that an account can only use after it asked for it. */
export function regionLabel(region: string): string {
  return isOptInRegion(region) ? `${region} (opt-in)` : region;
}
