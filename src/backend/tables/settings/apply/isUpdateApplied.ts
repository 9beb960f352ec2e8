/*
 * Decides from a table description whether an update has taken effect. The table must first be
 * settled, meaning that the table, its replicas and its global indexes are at rest; only then is
 * each requested setting compared with what the description shows. Settings that the update leaves
 * out pass without a comparison.
 */
import type { DescribeTableOutput, TableDescription } from '@aws-sdk/client-dynamodb';
import type { ThroughputInput, UpdateTableInput } from '../../../../shared/protocol/tableSettings';
import { BUSY_REPLICA_STATUSES } from '../../../../shared/tableSettings/limits';

type Resource = Pick<TableDescription, 'ProvisionedThroughput' | 'OnDemandThroughput' | 'WarmThroughput'>;

/** Whether nothing about the table is changing, so that DynamoDB takes the next change. */
export function isTableSettled({ Table }: DescribeTableOutput): boolean {
  if (Table?.TableStatus !== 'ACTIVE' || !isWarm(Table)) return false;
  if (Table.Replicas?.some(({ ReplicaStatus }) => BUSY_REPLICA_STATUSES.includes(ReplicaStatus ?? ''))) return false;
  return (Table.GlobalSecondaryIndexes ?? []).every(index => index.IndexStatus === 'ACTIVE' && isWarm(index));
}

function isWarm({ WarmThroughput }: Resource): boolean {
  // A missing status counts as ACTIVE; otherwise a description without warm throughput would never
  // settle and polling would run until its timeout.
  return (WarmThroughput?.Status ?? 'ACTIVE') === 'ACTIVE';
}

/** Whether the table is settled and shows everything that the update asked for. */
export function isUpdateApplied(description: DescribeTableOutput, input: UpdateTableInput): boolean {
  const { Table } = description;
  if (!Table || !isTableSettled(description)) return false;
  const { TableClass, BillingMode, DeletionProtectionEnabled, StreamSpecification: stream } = input;
  const isOnDemand = Table.BillingModeSummary?.BillingMode === 'PAY_PER_REQUEST';
  // Values that the description omits stand for defaults: no class means STANDARD, and no billing
  // summary means provisioned. Asking for PROVISIONED without a summary thus compares false with
  // false and passes.
  const checks = [
    !TableClass || (Table.TableClassSummary?.TableClass ?? 'STANDARD') === TableClass,
    !BillingMode || isOnDemand === (BillingMode === 'PAY_PER_REQUEST'),
    DeletionProtectionEnabled === undefined || Table.DeletionProtectionEnabled === DeletionProtectionEnabled,
    !stream || (Table.StreamSpecification?.StreamEnabled ?? false) === stream.StreamEnabled,
    !stream?.StreamEnabled || Table.StreamSpecification?.StreamViewType === stream.StreamViewType,
    hasThroughput(Table, input),
    ...(input.GlobalSecondaryIndexUpdates ?? []).map(update => {
      // Creations and deletions of indexes are not judged here, only throughput updates of
      // existing ones.
      if (!('Update' in update)) return true;
      const { IndexName, ...throughput } = update.Update;
      const index = Table.GlobalSecondaryIndexes?.find(candidate => candidate.IndexName === IndexName);
      return index !== undefined && hasThroughput(index, throughput);
    }),
  ];
  return checks.every(Boolean);
}

/**
 * A missing on-demand maximum reads as -1, so asking for -1, which removes the limit, matches a
 * description without one. Warm throughput only has to reach the request: asked 12,000 and shown
 * 15,000 passes.
 */
function hasThroughput(resource: Resource, wanted: ThroughputInput): boolean {
  return (
    matches(wanted.ProvisionedThroughput, resource.ProvisionedThroughput, (asked, shown) => shown === asked) &&
    matches(wanted.OnDemandThroughput, resource.OnDemandThroughput, (asked, shown = -1) => shown === asked) &&
    // It grows by itself.
    matches(wanted.WarmThroughput, resource.WarmThroughput, (asked, shown = 0) => shown >= asked)
  );
}

function matches(
  wanted: object | undefined,
  shown: object | undefined,
  isSame: (asked: number, shown: number | undefined) => boolean,
): boolean {
  // The loop runs over the requested names, so further fields of the description do not matter,
  // and an undefined request passes as an empty list.
  const values = new Map<string, number>(Object.entries(shown ?? {}));
  return Object.entries(wanted ?? {}).every(([name, asked]) => isSame(asked, values.get(name)));
}
