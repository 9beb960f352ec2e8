import type {
  AttributeDefinition,
  IndexProjection,
  KeySchemaElement,
  ProvisionedThroughput,
  StreamSpecification,
  TableDescription,
} from './descriptions';
import type { DataRequestError, TableActionError } from './failures';

export interface TruncateProgress {
  requestId: string;
  /** Items deleted so far. */
  done: number;
  /** Items whose deletion got no answer before the truncation ended: the table may or may not hold them. */
  unanswered?: number | undefined;
  /** Items read so far. */
  scanned: number;
  /** The service's own count, which may be hours old. */
  totalHint?: number | undefined;
  /** The last message of a truncation that went well. */
  complete?: true | undefined;
  error?: undefined;
}

export interface TruncateFailure {
  requestId: string;
  cancelled?: boolean | undefined;
  error: TableActionError;
}

export type TruncateResult = TruncateProgress | TruncateFailure;

export interface DeleteTableResult {
  tablePath: string;
  requestId: string;
  /** The table path again. */
  path: string;
  data?: { TableDescription?: TableDescription | undefined } | undefined;
  error?: DataRequestError | TableActionError | undefined;
}

export interface SecondaryIndexParams {
  IndexName: string;
  KeySchema: KeySchemaElement[];
  Projection: IndexProjection;
  ProvisionedThroughput?: ProvisionedThroughput | undefined;
}

/** Input of CreateTable, handed to the service as it is. */
export interface CreateTableParams {
  TableName: string;
  KeySchema: KeySchemaElement[];
  AttributeDefinitions: AttributeDefinition[];
  BillingMode?: 'PROVISIONED' | 'PAY_PER_REQUEST' | undefined;
  ProvisionedThroughput?: ProvisionedThroughput | undefined;
  GlobalSecondaryIndexes?: SecondaryIndexParams[] | undefined;
  LocalSecondaryIndexes?: SecondaryIndexParams[] | undefined;
  StreamSpecification?: StreamSpecification | undefined;
  SSESpecification?:
    | { Enabled?: boolean | undefined; SSEType?: 'AES256' | 'KMS' | undefined; KMSMasterKeyId?: string | undefined }
    | undefined;
  TableClass?: 'STANDARD' | 'STANDARD_INFREQUENT_ACCESS' | undefined;
  DeletionProtectionEnabled?: boolean | undefined;
  Tags?: { Key: string; Value: string }[] | undefined;
}

export interface CreateTableRequest {
  profile: string;
  region: string;
  tablePath: string;
  params: CreateTableParams;
}

export interface CreateTableSuccess {
  /** As the service answered at first, so the status is usually still CREATING. */
  TableDescription?: TableDescription | undefined;
}
