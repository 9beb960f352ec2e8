import { AWS_PARTITIONS } from '../../../../shared/text/awsRegions';

/** The regions that most people look for come first. */
const regions = new Set<string>([
  'af-south-1',
  'ap-east-1',
  'ap-northeast-3',
  'ap-northeast-2',
  'ap-northeast-1',
  'ap-south-1',
  'ap-south-2',
  'ap-southeast-1',
  'ap-southeast-2',
  'ap-southeast-3',
  'ap-southeast-4',
  'ca-central-1',
  'me-central-1',
  'eu-central-1',
  'eu-central-2',
  'eu-north-1',
  'eu-south-1',
  'eu-south-2',
  'eu-west-3',
  'eu-west-2',
  'eu-west-1',
  'me-south-1',
  'sa-east-1',
  'us-east-1',
  'us-east-2',
  'us-west-1',
  'us-west-2',
  'us-gov-west-1',
  'us-gov-east-1',
  ...AWS_PARTITIONS.aws,
  ...AWS_PARTITIONS['aws-cn'],
]);

/** Where tables can be created. */
export const CREATE_TABLE_REGIONS = Array.from(regions, region => ({ value: region, label: region }));
