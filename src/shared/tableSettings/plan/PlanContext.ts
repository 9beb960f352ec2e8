import type {
  ResourceThroughput,
  SettingAvailability,
  TableSettingsConfirmation,
  TableSettingsDraft,
  TableSettingsOperation,
  TableSettingsSnapshot,
  ThroughputDraft,
  ThroughputInput,
  UpdateTableInput,
} from '../../protocol/tableSettings';
import { controlPlaneError, validationError } from '../../text/controlPlaneError';
import { isPositiveInteger } from '../limits';

/** What every planner works with: each adds the calls of its settings, and what the user must confirm for them. */
export interface PlanContext {
  snapshot: TableSettingsSnapshot;
  draft: TableSettingsDraft;
  /** The table, followed by its global indexes. */
  resources: PlannedResource[];
  operations: TableSettingsOperation[];
  confirmations: TableSettingsConfirmation[];
}

/** What has throughput of its own: the table or a global index. */
export interface PlannedResource {
  /** As the user reads it: "table orders" or "GSI by-date". */
  name: string;
  indexName?: string;
  current: ResourceThroughput;
  wanted: ThroughputDraft;
}

export function settingsResourceName(tableName: string, indexName?: string): string {
  return indexName === undefined ? `table ${tableName}` : `GSI ${indexName}`;
}

/** The input that changes the throughput of one resource. */
export function throughputUpdate(
  { snapshot: { tableName: TableName } }: PlanContext,
  { indexName }: PlannedResource,
  throughput: ThroughputInput,
): UpdateTableInput {
  if (indexName === undefined) return { TableName, ...throughput };
  return { TableName, GlobalSecondaryIndexUpdates: [{ Update: { IndexName: indexName, ...throughput } }] };
}

export function requirePositiveInteger(label: string, value: number | undefined): number {
  if (isPositiveInteger(value)) return value;
  throw validationError(`${label} must be a positive integer.`);
}

export function requireAvailable({ available }: SettingAvailability, setting: string): void {
  if (!available) throw controlPlaneError('unsupported', `${setting} not available for this endpoint.`);
}

export function requireArn({ tableArn }: TableSettingsSnapshot, purpose: string): string {
  if (tableArn) return tableArn;
  throw validationError(`DynamoDB did not return a table ARN, which ${purpose}.`);
}
