/** A key attribute, or the definition of one. */
export interface InfraAttribute {
  name: string;
  type: 'S' | 'N' | 'B';
}

export interface InfraKeys {
  partitionKey: InfraAttribute;
  sortKey?: InfraAttribute | undefined;
}

/** Absent for tables that are paid by request, and where only the default is known. */
export interface InfraCapacity {
  readCapacity?: number | undefined;
  writeCapacity?: number | undefined;
}

export interface InfraIndexModel extends InfraKeys, InfraCapacity {
  name: string;
  projectionType: 'ALL' | 'KEYS_ONLY' | 'INCLUDE';
  /** Empty unless the projection is "INCLUDE". */
  nonKeyAttributes: readonly string[];
}

export type InfraStreamViewType = 'NEW_IMAGE' | 'OLD_IMAGE' | 'NEW_AND_OLD_IMAGES' | 'KEYS_ONLY';

export interface InfraTag {
  key: string;
  value: string;
}

/** A table as every template describes it, with all defaults decided. */
export interface InfraTableModel extends InfraKeys, InfraCapacity {
  tableName: string;
  globalSecondaryIndexes: readonly InfraIndexModel[];
  localSecondaryIndexes: readonly InfraIndexModel[];
  /** Each attribute once, those of keys first. */
  attributeDefinitions: readonly InfraAttribute[];
  billingMode: 'PROVISIONED' | 'PAY_PER_REQUEST';
  /** Holds the time to live. */
  ttlAttribute?: string | undefined;
  /** Absent when the table has no stream. */
  streamViewType?: InfraStreamViewType | undefined;
  deletionProtection: boolean;
  pointInTimeRecovery: boolean;
  tableClass: 'STANDARD' | 'STANDARD_INFREQUENT_ACCESS';
  /** "DEFAULT" is the key that AWS owns. */
  encryption: 'DEFAULT' | 'AWS_MANAGED' | 'CUSTOMER_MANAGED';
  kmsKeyArn?: string | undefined;
  tags: readonly InfraTag[];
}
