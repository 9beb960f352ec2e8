import type {
  BillingMode,
  CapacityUnits,
  KeyAttributeType,
  ProjectedAttributes,
  StreamViewType,
  TableClass,
  Tag,
} from './snapshot';

/**
 * What the user wants to change. An absent section stays as it is, so only edited ones are sent:
 * a section sent back unedited would undo what others changed since it was read.
 */
export interface TableSettingsDraft {
  tableClass?: TableClass | undefined;
  billingMode?: BillingMode | undefined;
  table: ThroughputDraft;
  /** One for each index that the table has. */
  globalSecondaryIndexes: IndexThroughputDraft[];
  deletionProtectionEnabled?: boolean | undefined;
  streams?: { enabled: boolean; viewType: StreamViewType } | undefined;
  timeToLive?: { enabled: boolean; attributeName: string } | undefined;
  pointInTimeRecovery?: { enabled: boolean } | undefined;
  globalSecondaryIndexUpdates?: { create: GsiDraft[]; delete: string[] } | undefined;
  tags?: TagChanges | undefined;
  resourcePolicy?: ResourcePolicyDraft | undefined;
  /** Replicas to delete are named by their region. */
  replicaUpdates?: { create: { region: string }[]; delete: string[] } | undefined;
}

export interface OnDemandMaximums {
  maxReadRequestUnits?: number | undefined;
  maxWriteRequestUnits?: number | undefined;
}

/** An absent capacity or warm value stays as it is; an absent maximum is removed, unless it is kept. */
export interface ThroughputDraft extends CapacityUnits, OnDemandMaximums {
  /** The maximums that the user did not change: they stay as they are by now. */
  keptMaximums?: readonly (keyof OnDemandMaximums)[] | undefined;
  warmReadUnitsPerSecond?: number | undefined;
  warmWriteUnitsPerSecond?: number | undefined;
}

export interface IndexThroughputDraft extends ThroughputDraft {
  indexName: string;
}

export interface GsiDraft {
  indexName: string;
  partitionKey: KeyAttributeDraft;
  sortKey?: KeyAttributeDraft | undefined;
  projection: ProjectedAttributes;
  /** Only for a table with provisioned capacity. */
  provisionedThroughput?: CapacityUnits | undefined;
}

export interface KeyAttributeDraft {
  name: string;
  type: KeyAttributeType;
}

export interface TagChanges {
  set: Tag[];
  remove: string[];
}

export type ResourcePolicyDraft = ({ policy: string; delete?: undefined } | { delete: true; policy?: undefined }) & {
  /** The revision that the user saw, absent when no policy was attached. The save fails when it is no longer current. */
  revisionId?: string | undefined;
};
