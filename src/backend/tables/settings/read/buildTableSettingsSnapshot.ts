/*
 * Assembles the settings snapshot of a table from its description, the quota and the separately
 * read extras. It makes no calls itself: throughput, replicas and extras are converted by helpers,
 * and the rest is mapped here with defaults for what the description leaves out. Settings that an
 * endpoint may lack carry an availability with a reason.
 */
import type { DescribeTableOutput, TableDescription } from '@aws-sdk/client-dynamodb';
import type {
  SettingAvailability,
  TableSettingsSnapshot,
  ThroughputQuota,
} from '../../../../shared/protocol/tableSettings';
import { validationError } from '../../../../shared/text/controlPlaneError';
import { isoTime } from '../../isoTime';
import { policySettings, recoverySettings, tagSettings, timeToLiveSettings } from './extraSettings';
import { replicaSettings } from './replicaSettings';
import type { SettingsExtras } from './SettingsExtras';
import { indexSnapshot, present, resourceThroughput } from './throughput';

export function buildTableSettingsSnapshot(
  { Table }: DescribeTableOutput,
  quota: ThroughputQuota,
  extras: SettingsExtras,
): TableSettingsSnapshot {
  // The name is the one part without a fallback, so a description lacking it is refused before
  // anything is built.
  if (!Table?.TableName) throw validationError('DynamoDB returned no table description.');
  const { BillingModeSummary: billing, TableClassSummary: tableClass, StreamSpecification: stream } = Table;
  // Missing index lists become empty ones, so a table without indexes needs no special case in the
  // mappings below.
  const { GlobalSecondaryIndexes: globalIndexes = [], LocalSecondaryIndexes: localIndexes = [] } = Table;
  const { isAwsEndpoint } = extras;
  // Missing summaries stand for defaults: without a billing summary the mode is PROVISIONED, and
  // without a class summary the class is STANDARD. isUpdateApplied reads them the same way, and
  // the two should stay in step.
  return {
    tableName: Table.TableName,
    ...present({ tableArn: Table.TableArn }),
    tableStatus: Table.TableStatus ?? 'UNKNOWN',
    billingMode: billing?.BillingMode === 'PAY_PER_REQUEST' ? 'PAY_PER_REQUEST' : 'PROVISIONED',
    ...present({ lastBillingModeUpdate: isoTime(billing?.LastUpdateToPayPerRequestDateTime) }),
    tableClass: tableClass?.TableClass === 'STANDARD_INFREQUENT_ACCESS' ? 'STANDARD_INFREQUENT_ACCESS' : 'STANDARD',
    ...present({ lastTableClassUpdate: isoTime(tableClass?.LastUpdateDateTime) }),
    table: resourceThroughput(Table),
    globalSecondaryIndexes: globalIndexes.map(index => ({
      indexName: index.IndexName ?? '',
      ...resourceThroughput(index),
    })),
    quota,
    transport: 'aws-sdk',
    features: featuresOf(Table, isAwsEndpoint),
    attributeDefinitions: (Table.AttributeDefinitions ?? []).flatMap(({ AttributeName: name, AttributeType: type }) =>
      name && type ? [{ name, type }] : [],
    ),
    indexes: { global: globalIndexes.map(indexSnapshot), local: localIndexes.map(indexSnapshot) },
    deletionProtection: {
      ...availability(
        isAwsEndpoint || Table.DeletionProtectionEnabled !== undefined,
        'This endpoint does not report deletion protection.',
      ),
      enabled: Table.DeletionProtectionEnabled === true,
    },
    streams: {
      available: true,
      enabled: stream?.StreamEnabled === true,
      ...present({ viewType: stream?.StreamViewType, streamArn: Table.LatestStreamArn }),
    },
    timeToLive: timeToLiveSettings(extras),
    pointInTimeRecovery: recoverySettings(extras),
    replicas: replicaSettings(Table, isAwsEndpoint),
    tags: tagSettings(extras),
    resourcePolicy: policySettings(extras),
  };
}

/**
 * On an AWS endpoint the table class and on-demand maximums count as available even when the
 * description omits them, since an omission there may just mean that nothing was set. Other
 * endpoints have to show the field. Warm throughput must appear in the description on AWS as well.
 */
function featuresOf(table: TableDescription, isAwsEndpoint: boolean): TableSettingsSnapshot['features'] {
  // The indexes are included because a maximum may be set on an index alone, which already proves
  // that the endpoint knows the feature.
  const resources = [table, ...(table.GlobalSecondaryIndexes ?? [])];
  return {
    tableClass: availability(
      isAwsEndpoint || table.TableClassSummary !== undefined,
      'This endpoint does not report a table class.',
    ),
    onDemandThroughput: availability(
      isAwsEndpoint || resources.some(({ OnDemandThroughput }) => OnDemandThroughput !== undefined),
      'This endpoint does not expose maximum on-demand throughput.',
    ),
    warmThroughput: availability(
      table.WarmThroughput !== undefined,
      'This Region or DynamoDB-compatible API does not expose warm throughput.',
    ),
    globalSecondaryIndexes: { available: true },
  };
}

/**
 * The reason is kept only for the unavailable case, so callers can pass it without checking first.
 */
function availability(isAvailable: boolean, reason: string): SettingAvailability {
  return isAvailable ? { available: true } : { available: false, reason };
}
