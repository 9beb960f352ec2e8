import type { AttributeDefinition, IndexProjection, KeySchemaElement, StreamSpecification } from '../tables';

export type BillingMode = 'PAY_PER_REQUEST' | 'PROVISIONED';
export type TableClass = 'STANDARD' | 'STANDARD_INFREQUENT_ACCESS';
export type KeyAttributeType = AttributeDefinition['AttributeType'];
export type ProjectionType = NonNullable<IndexProjection['ProjectionType']>;
export type StreamViewType = NonNullable<StreamSpecification['StreamViewType']>;

/** All settings of one table at one moment. Times are ISO 8601 texts. */
export interface TableSettingsSnapshot {
  tableName: string;
  tableArn?: string | undefined;
  tableStatus: string;
  billingMode: BillingMode;
  lastBillingModeUpdate?: string | undefined;
  tableClass: TableClass;
  lastTableClassUpdate?: string | undefined;
  table: ResourceThroughput;
  globalSecondaryIndexes: IndexThroughput[];
  quota: ThroughputQuota;
  /** How the backend reached DynamoDB. */
  transport: string;
  features: {
    tableClass: SettingAvailability;
    onDemandThroughput: SettingAvailability;
    warmThroughput: SettingAvailability;
    globalSecondaryIndexes: SettingAvailability;
  };
  attributeDefinitions: { name: string; type: KeyAttributeType }[];
  indexes: { global: IndexSnapshot[]; local: IndexSnapshot[] };
  deletionProtection: SettingAvailability & { enabled: boolean };
  streams: {
    available: true;
    enabled: boolean;
    viewType?: StreamViewType | undefined;
    streamArn?: string | undefined;
  };
  timeToLive: Available<{ status: TimeToLiveStatus; attributeName?: string | undefined }> | Unavailable;
  pointInTimeRecovery:
    | Available<{
        status: 'ENABLED' | 'DISABLED';
        earliestRestorableDateTime?: string | undefined;
        latestRestorableDateTime?: string | undefined;
      }>
    | Unavailable;
  replicas: ReplicaSettings;
  tags: SettingAvailability & { tags: Tag[] };
  /** Without a `policy` none is attached. */
  resourcePolicy: Available<{ policy?: string | undefined; revisionId?: string | undefined }> | Unavailable;
}

export type Available<Setting = unknown> = { available: true } & Setting;
/** The endpoint does not offer the setting, or it could not be read. */
export interface Unavailable {
  available: false;
  reason: string;
}
export type SettingAvailability = Available | Unavailable;

export type TimeToLiveStatus = 'ENABLED' | 'ENABLING' | 'DISABLING' | 'DISABLED';

/** Numbers are above 0: a value that DynamoDB does not use or limit is absent. */
export interface ResourceThroughput {
  status: string;
  onDemandThroughput: {
    maxReadRequestUnits?: number | undefined;
    maxWriteRequestUnits?: number | undefined;
  };
  warmThroughput: {
    readUnitsPerSecond?: number | undefined;
    writeUnitsPerSecond?: number | undefined;
    status?: string | undefined;
  };
  provisionedThroughput: CapacityUnits;
}

export interface IndexThroughput extends ResourceThroughput {
  indexName: string;
}

export interface CapacityUnits {
  readCapacityUnits?: number | undefined;
  writeCapacityUnits?: number | undefined;
}

/** Units per second that one table may use. */
export interface ThroughputQuota {
  read: number;
  write: number;
  /** Only the numbers of "service-quotas" are the account's own; nothing is refused because of the others. */
  source: 'service-quotas' | 'aws-default';
  warning?: string | undefined;
}

export interface IndexSnapshot {
  indexName: string;
  keySchema: { attributeName: string; keyType: KeySchemaElement['KeyType'] }[];
  projection: ProjectedAttributes;
  provisionedThroughput?: CapacityUnits | undefined;
  /** A local index is always "ACTIVE". */
  status: string;
  itemCount?: number | undefined;
  sizeBytes?: number | undefined;
  backfilling?: boolean | undefined;
}

export interface ProjectedAttributes {
  type: ProjectionType;
  /** Only with "INCLUDE". */
  nonKeyAttributes?: string[] | undefined;
}

export type ReplicaSettings = {
  /** The table's own region. */
  region?: string | undefined;
  globalTableVersion?: string | undefined;
  replicas: ReplicaSummary[];
} & (Available<{ /** Where a replica can be added. */ regionChoices: string[] }> | Unavailable);

export interface ReplicaSummary {
  regionName: string;
  status: string;
  statusDescription?: string | undefined;
  statusPercentProgress?: string | undefined;
  kmsMasterKeyId?: string | undefined;
  tableClass?: string | undefined;
}

export interface Tag {
  key: string;
  value: string;
}
