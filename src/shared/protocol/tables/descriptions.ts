/*
 * Records of DynamoDB, with the members that this program reads or writes.
 * The service sends more; they travel along untouched.
 * An optional member may also be undefined: to a reader it is the same.
 */

export interface AttributeDefinition {
  AttributeName: string;
  AttributeType: 'S' | 'N' | 'B';
}

export interface KeySchemaElement {
  AttributeName: string;
  KeyType: 'HASH' | 'RANGE';
}

export interface IndexProjection {
  ProjectionType?: 'ALL' | 'KEYS_ONLY' | 'INCLUDE' | undefined;
  NonKeyAttributes?: string[] | undefined;
}

export interface ProvisionedThroughput {
  ReadCapacityUnits?: number | undefined;
  WriteCapacityUnits?: number | undefined;
}

export interface OnDemandThroughput {
  MaxReadRequestUnits?: number | undefined;
  MaxWriteRequestUnits?: number | undefined;
}

export interface StreamSpecification {
  StreamEnabled: boolean;
  StreamViewType?: 'KEYS_ONLY' | 'NEW_IMAGE' | 'OLD_IMAGE' | 'NEW_AND_OLD_IMAGES' | undefined;
}

export interface LocalSecondaryIndexDescription {
  IndexName: string;
  KeySchema: KeySchemaElement[];
  Projection?: IndexProjection | undefined;
  IndexSizeBytes?: number | undefined;
  ItemCount?: number | undefined;
}

export interface GlobalSecondaryIndexDescription extends LocalSecondaryIndexDescription {
  IndexStatus?: string | undefined;
  Backfilling?: boolean | undefined;
  ProvisionedThroughput?: ProvisionedThroughput | undefined;
  OnDemandThroughput?: OnDemandThroughput | undefined;
}

export interface ReplicaDescription {
  RegionName?: string | undefined;
  ReplicaStatus?: string | undefined;
}

export interface TableDescription {
  TableName: string;
  /** The partition key stands first. */
  KeySchema: KeySchemaElement[];
  AttributeDefinitions: AttributeDefinition[];
  TableStatus?: string | undefined;
  /** Counted by the service about every six hours. */
  ItemCount?: number | undefined;
  TableSizeBytes?: number | undefined;
  TableArn?: string | undefined;
  /** AWS gives every table one of its own; other databases may not. */
  TableId?: string | undefined;
  CreationDateTime?: Date | string | undefined;
  BillingModeSummary?: { BillingMode?: string | undefined } | undefined;
  ProvisionedThroughput?: ProvisionedThroughput | undefined;
  OnDemandThroughput?: OnDemandThroughput | undefined;
  LocalSecondaryIndexes?: LocalSecondaryIndexDescription[] | undefined;
  GlobalSecondaryIndexes?: GlobalSecondaryIndexDescription[] | undefined;
  StreamSpecification?: StreamSpecification | undefined;
  LatestStreamArn?: string | undefined;
  SSEDescription?:
    | { Status?: string | undefined; SSEType?: string | undefined; KMSMasterKeyArn?: string | undefined }
    | undefined;
  TableClassSummary?: { TableClass?: string | undefined } | undefined;
  DeletionProtectionEnabled?: boolean | undefined;
  /** The table in other regions. */
  Replicas?: ReplicaDescription[] | undefined;
}

export interface TimeToLiveDescription {
  TimeToLiveStatus?: string | undefined;
  AttributeName?: string | undefined;
}

export interface ConsumedCapacity {
  TableName?: string | undefined;
  CapacityUnits?: number | undefined;
  ReadCapacityUnits?: number | undefined;
  WriteCapacityUnits?: number | undefined;
}
