import type { ExcludedRegionsChange } from '../protocol/connections';

/** The regions of AWS, by the partitions between which accounts cannot reach each other. */
export const AWS_PARTITIONS = {
  aws: [
    'af-south-1',
    'ap-east-1',
    'ap-east-2',
    'ap-northeast-1',
    'ap-northeast-2',
    'ap-northeast-3',
    'ap-south-1',
    'ap-south-2',
    'ap-southeast-1',
    'ap-southeast-2',
    'ap-southeast-3',
    'ap-southeast-4',
    'ap-southeast-5',
    'ap-southeast-6',
    'ap-southeast-7',
    'ca-central-1',
    'ca-west-1',
    'eu-central-1',
    'eu-central-2',
    'eu-north-1',
    'eu-south-1',
    'eu-south-2',
    'eu-west-1',
    'eu-west-2',
    'eu-west-3',
    'il-central-1',
    'me-central-1',
    'me-south-1',
    'mx-central-1',
    'sa-east-1',
    'us-east-1',
    'us-east-2',
    'us-west-1',
    'us-west-2',
  ],
  'aws-cn': ['cn-north-1', 'cn-northwest-1'],
  'aws-us-gov': ['us-gov-east-1', 'us-gov-west-1'],
  'aws-iso': ['us-iso-east-1', 'us-iso-west-1'],
  'aws-iso-b': ['us-isob-east-1'],
  'aws-iso-e': ['eu-isoe-west-1'],
  'aws-iso-f': ['us-isof-south-1', 'us-isof-east-1'],
} as const;
export type AwsPartition = keyof typeof AWS_PARTITIONS;

const PARTITION_OF_PREFIX: readonly [string, AwsPartition][] = [
  ['cn-', 'aws-cn'],
  ['us-gov-', 'aws-us-gov'],
  ['us-isob-', 'aws-iso-b'],
  ['eu-isoe-', 'aws-iso-e'],
  ['us-isof-', 'aws-iso-f'],
  ['us-iso-', 'aws-iso'],
];

function partitionOfRegion(region = ''): AwsPartition {
  return PARTITION_OF_PREFIX.find(([prefix]) => region.startsWith(prefix))?.[1] ?? 'aws';
}

/** The region of a profile that names none. */
export const DEFAULT_REGION = 'us-east-1';

/** The region itself, followed by the others of its partition; without a region, those of the public partition. */
export function partitionRegions(region = ''): string[] {
  const regions = new Set<string>([region, ...AWS_PARTITIONS[partitionOfRegion(region)]]);
  regions.delete('');
  return [...regions];
}

/** Regions that an account can only use after it asked for them. */
const OPT_IN_REGIONS: readonly string[] = [
  'af-south-1',
  'ap-east-1',
  'ap-east-2',
  'ap-south-2',
  'ap-southeast-3',
  'ap-southeast-4',
  'ap-southeast-5',
  'ap-southeast-6',
  'ap-southeast-7',
  'ca-west-1',
  'eu-south-1',
  'eu-south-2',
  'eu-central-2',
  'il-central-1',
  'me-south-1',
  'me-central-1',
  'mx-central-1',
];

export function isOptInRegion(region = ''): boolean {
  return OPT_IN_REGIONS.includes(region.trim().toLowerCase());
}

/** Earlier versions excluded these by themselves, and stored them with whatever the user changed. */
const ONCE_EXCLUDED = ['eu-south-1', 'af-south-1', 'ap-east-1', 'me-south-1', 'us-gov-west-1', 'us-gov-east-1'];

/** The regions that the user excluded, out of what is stored, which may be anything. */
export function userExcludedRegions(stored: unknown): string[] {
  const names = Array.isArray(stored) ? stored.filter(name => typeof name === 'string') : [];
  // What the user excluded comes behind them.
  return ONCE_EXCLUDED.every((name, index) => names[index] === name) ? names.slice(ONCE_EXCLUDED.length) : names;
}

/** The regions that are excluded once the change is made. */
export function changeExcluded(stored: unknown, { added, removed }: ExcludedRegionsChange): string[] {
  const kept = userExcludedRegions(stored).filter(name => !removed.includes(name));
  return [...new Set([...kept, ...added.map(name => name.trim()).filter(Boolean)])];
}
