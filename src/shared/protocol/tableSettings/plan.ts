import type { AttributeDefinition, IndexProjection, KeySchemaElement, StreamSpecification } from '../tables';
import type { BillingMode, TableClass } from './snapshot';

/** How a draft becomes true: calls that run one after another, once every confirmation is given. */
export interface TableSettingsUpdatePlan {
  operations: TableSettingsOperation[];
  confirmations: TableSettingsConfirmation[];
}

/** Something that costs money, cannot be undone or cannot be repeated soon. */
export type TableSettingsConfirmation = {
  /** As in "table orders", "GSI by-date" or "replica eu-west-1". */
  resource: string;
  field: string;
} & (
  | {
      kind:
        | 'table-class'
        | 'billing-mode'
        | 'policy-delete'
        | 'gsi-delete'
        | 'gsi-create'
        | 'replica-delete'
        | 'replica-create';
      previousValue: string;
      nextValue: string;
    }
  | { kind: 'paid-prewarming'; previousValue: number | 'Unavailable'; nextValue: number }
);

/** One call of the AWS operation that its kind names; the four last kinds are calls of UpdateTable too. */
export type TableSettingsOperation = { /** Names the step to the user. */ label: string } & (
  | { kind: 'update-table'; input: UpdateTableInput }
  | { kind: 'update-time-to-live'; input: UpdateTimeToLiveInput }
  | { kind: 'update-continuous-backups'; input: UpdateContinuousBackupsInput }
  | { kind: 'untag-resource'; input: { ResourceArn: string; TagKeys: string[] } }
  | { kind: 'tag-resource'; input: { ResourceArn: string; Tags: { Key: string; Value: string }[] } }
  | { kind: 'put-resource-policy'; input: PolicyRevision & { Policy: string } }
  | { kind: 'delete-resource-policy'; input: PolicyRevision }
  | { kind: 'delete-gsi' | 'create-gsi'; indexName: string; input: UpdateTableInput }
  | { kind: 'delete-replica' | 'create-replica'; regionName: string; input: UpdateTableInput }
);

export interface UpdateTableInput extends ThroughputInput {
  TableName: string;
  TableClass?: TableClass;
  BillingMode?: BillingMode;
  DeletionProtectionEnabled?: boolean;
  StreamSpecification?: StreamSpecification;
  AttributeDefinitions?: AttributeDefinition[];
  GlobalSecondaryIndexUpdates?: GlobalSecondaryIndexUpdate[];
  ReplicaUpdates?: ({ Create: { RegionName: string } } | { Delete: { RegionName: string } })[];
}

export interface ThroughputInput {
  ProvisionedThroughput?: ProvisionedThroughputInput;
  /** -1 removes a maximum. */
  OnDemandThroughput?: { MaxReadRequestUnits?: number; MaxWriteRequestUnits?: number };
  WarmThroughput?: { ReadUnitsPerSecond?: number; WriteUnitsPerSecond?: number };
}

export interface ProvisionedThroughputInput {
  ReadCapacityUnits: number;
  WriteCapacityUnits: number;
}

export type GlobalSecondaryIndexUpdate =
  | { Update: ThroughputInput & { IndexName: string } }
  | { Create: NewGlobalSecondaryIndex }
  | { Delete: { IndexName: string } };

export interface NewGlobalSecondaryIndex {
  IndexName: string;
  KeySchema: KeySchemaElement[];
  Projection: IndexProjection;
  ProvisionedThroughput?: ProvisionedThroughputInput;
}

export interface UpdateTimeToLiveInput {
  TableName: string;
  TimeToLiveSpecification: { Enabled: boolean; AttributeName: string };
}

export interface UpdateContinuousBackupsInput {
  TableName: string;
  PointInTimeRecoverySpecification: { PointInTimeRecoveryEnabled: boolean };
}

interface PolicyRevision {
  ResourceArn: string;
  /** The call fails unless this revision is attached; "NO_POLICY" stands for none. */
  ExpectedRevisionId?: string;
}
