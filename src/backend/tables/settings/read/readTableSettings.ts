import type { DescribeTableOutput } from '@aws-sdk/client-dynamodb';
import type { TableSettingsSnapshot } from '../../../../shared/protocol/tableSettings';
import { controlPlaneError } from '../../../../shared/text/controlPlaneError';
import { failureKindOf } from '../../../../shared/text/failureKind';
import type { TableSettingsClient } from '../TableSettingsClient';
import { buildTableSettingsSnapshot } from './buildTableSettingsSnapshot';
import type { ReadOutcome, SettingsExtras } from './SettingsExtras';

/** Reads all settings of a table. Only the table itself must be readable: of everything else it says what is missing. */
export async function readTableSettings(client: TableSettingsClient): Promise<TableSettingsSnapshot> {
  return completeTableSettings(client, await client.describeTable());
}

/** Reads what the description of the table does not tell. */
export async function completeTableSettings(
  client: TableSettingsClient,
  description: DescribeTableOutput,
): Promise<TableSettingsSnapshot> {
  const [quota, extras] = await Promise.all([
    client.getThroughputQuota(),
    readSettingsExtras(client, description.Table?.TableArn),
  ]);
  return buildTableSettingsSnapshot(description, quota, extras);
}

async function readSettingsExtras(client: TableSettingsClient, tableArn: string | undefined): Promise<SettingsExtras> {
  const withArn = <T>(read: (arn: string) => Promise<T>) =>
    tableArn ? outcomeOf(read(tableArn)) : { failure: NO_ARN };
  const [timeToLive, continuousBackups, tags, resourcePolicy] = await Promise.all([
    outcomeOf(client.describeTimeToLive()),
    outcomeOf(client.describeContinuousBackups()),
    withArn(arn => client.listTags(arn)),
    withArn(arn => client.getResourcePolicy(arn)),
  ]);
  return { timeToLive, continuousBackups, tags, resourcePolicy, isAwsEndpoint: client.isAwsEndpoint };
}

const NO_ARN = controlPlaneError('unsupported', 'DynamoDB did not return a table ARN.');

function outcomeOf<T>(read: Promise<T>): Promise<ReadOutcome<T>> {
  return read.then(
    value => ({ value }),
    (failure: unknown) => {
      // A line that has broken off says nothing of what the endpoint has.
      if (failureKindOf(failure) === 'unreachable') throw failure;
      return { failure };
    },
  );
}
