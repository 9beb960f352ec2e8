/*
 * Turns a table description and the elapsed time into one line of progress for an index or a
 * replica. Both texts look up the entry by name and read its presence or absence according to
 * whether it is being created or deleted, then fall back on its status.
 */
import type { DescribeTableOutput } from '@aws-sdk/client-dynamodb';

/** Whole seconds below a minute, then whole minutes. */
export function formatDuration(milliseconds: number): string {
  // Rounding comes before the choice of unit, so that 59,500 ms gives "1 min" and not "60 s".
  // Negative times become 0.
  const seconds = Math.max(0, Math.round(milliseconds / 1_000));
  if (seconds < 60) return `${seconds} s`;
  const minutes = Math.floor(seconds / 60);
  // Rest seconds are dropped: 3,725 s are 62 whole minutes, shown as "1 h 2 min".
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)} h ${minutes % 60} min`;
}

export interface LongChange {
  /** Of the index, or the region of the replica. */
  name: string;
  isCreation: boolean;
}

/** How far DynamoDB is with building or deleting an index. */
export function indexProgressText(
  { Table }: DescribeTableOutput,
  { name, isCreation }: LongChange,
  elapsedMs: number,
): string {
  const duration = formatDuration(elapsedMs);
  const index = Table?.GlobalSecondaryIndexes?.find(({ IndexName }) => IndexName === name);
  if (!isCreation) return index ? `Deleting… ${duration}` : `Deleted after ${duration}`;
  if (!index) return `Waiting for DynamoDB to accept the index… ${duration}`;
  const { IndexStatus, Backfilling, ItemCount = 0 } = index;
  // Backfilling is tested along with the status, since an index may not be called active while it
  // is still being filled.
  if (IndexStatus === 'ACTIVE' && !Backfilling) return `Active after ${duration}`;
  const state = Backfilling || IndexStatus === 'CREATING' ? 'Backfilling' : (IndexStatus ?? 'Updating');
  const count = ItemCount > 0 ? ` · ${ItemCount.toLocaleString()} items` : '';
  return `${state}… ${duration}${count}`;
}

/** How far DynamoDB is with copying the table to another region, or with deleting the copy. */
export function replicaProgressText(
  { Table }: DescribeTableOutput,
  { name, isCreation }: LongChange,
  elapsedMs: number,
): string {
  const duration = formatDuration(elapsedMs);
  const replica = Table?.Replicas?.find(({ RegionName }) => RegionName === name);
  if (!isCreation) return replica ? `Deleting… ${duration}` : `Deleted after ${duration}`;
  if (!replica) return `Waiting for DynamoDB to accept the replica… ${duration}`;
  const { ReplicaStatus, ReplicaStatusPercentProgress: percent } = replica;
  if (ReplicaStatus === 'ACTIVE') {
    // An active replica is not yet the end: the table itself must be ACTIVE again before the text
    // says so.
    const isDone = Table?.TableStatus === 'ACTIVE';
    return isDone ? `Active after ${duration}` : `Replica active; waiting for the table… ${duration}`;
  }
  const state = ReplicaStatus === 'CREATING' ? 'Copying' : (ReplicaStatus ?? 'Updating');
  return `${state}… ${duration}${percent ? ` · ${percent}%` : ''}`;
}
