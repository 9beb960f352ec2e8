import type {
  DescribeContinuousBackupsOutput,
  DescribeTimeToLiveOutput,
  GetResourcePolicyOutput,
  Tag,
} from '@aws-sdk/client-dynamodb';

export type ReadOutcome<T> = { value: T; failure?: undefined } | { value?: undefined; failure: unknown };

/** Everything about a table that has a read of its own, any of which may be refused. */
export interface SettingsExtras {
  timeToLive: ReadOutcome<DescribeTimeToLiveOutput>;
  continuousBackups: ReadOutcome<DescribeContinuousBackupsOutput>;
  tags: ReadOutcome<Tag[]>;
  resourcePolicy: ReadOutcome<GetResourcePolicyOutput>;
  isAwsEndpoint: boolean;
}
