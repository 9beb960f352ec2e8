import type { Item, LosslessValue } from '../values/types';
import type { AuthenticationMethod, ProfileLoadErrorRecord } from './connections';
import type { FailureKind } from './failureKinds';
import type { AwsRequestError, DynamoOperationError } from './operationErrors';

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
  IndexArn?: string | undefined;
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
  CreationDateTime?: Date | undefined;
  /** Counted by the service about every six hours. */
  ItemCount?: number | undefined;
  TableSizeBytes?: number | undefined;
  TableArn?: string | undefined;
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

/** A request about one table. */
export interface TableRequest {
  tablePath: string;
  requestId: string;
}

/*
 * Table details
 */

export interface TableDetailsRequest {
  tablePath: string;
  /** The tab that asks. */
  key: string;
}

export interface TableDetails {
  Table: TableDescription;
  /** Absent when the time to live could not be read. */
  TimeToLiveDescription?: TimeToLiveDescription | undefined;
}

export type TableDetailsResult = { path: string; key: string } & (
  | (TableDetails & { error?: undefined })
  | { error: RequestFailure; Table?: undefined; TimeToLiveDescription?: undefined }
);

/** Any failed read or table action. */
export interface DataRequestError extends AwsRequestError {
  /** These four come with the code "AUTH_REQUIRED": the user must authenticate first. */
  profileName?: string | undefined;
  method?: AuthenticationMethod | undefined;
  mfaSerial?: string | undefined;
  cause?: ProfileLoadErrorRecord | undefined;
}

export type RequestFailure = DataRequestError | ProfileLoadErrorRecord;

/*
 * Pages of items
 */

/** Input of a Query or a Scan. */
export interface ReadParams {
  TableName: string;
  IndexName?: string | undefined;
  /** Items read for one page, before filtering. */
  Limit?: number | undefined;
  KeyConditionExpression?: string | undefined;
  FilterExpression?: string | undefined;
  ProjectionExpression?: string | undefined;
  ExpressionAttributeNames?: Record<string, string> | undefined;
  ExpressionAttributeValues?: Item | undefined;
  ExclusiveStartKey?: Item | undefined;
  ScanIndexForward?: boolean | undefined;
  ConsistentRead?: boolean | undefined;
  Select?: 'ALL_ATTRIBUTES' | 'ALL_PROJECTED_ATTRIBUTES' | 'SPECIFIC_ATTRIBUTES' | 'COUNT' | undefined;
  ReturnConsumedCapacity?: 'INDEXES' | 'TOTAL' | 'NONE' | undefined;
}

/** Where a stream of pages ends; the backend has a default for each. */
export interface StreamOptions {
  /** Items; the page that reaches the number is sent whole. */
  streamSize?: number | undefined;
  /** One page, whatever the limits say. */
  disableStream?: boolean | undefined;
  maxStreamPages?: number | undefined;
  maxScannedItems?: number | undefined;
  maxStreamDurationMs?: number | undefined;
}

/** What a tab asks for: `params`, or a PartiQL statement in their place. */
export interface FetchParams extends StreamOptions {
  tablePath: string;
  /** The tab that asks. */
  key: string;
  operationType: 'QUERY' | 'SCAN';
  params?: ReadParams | undefined;
  sql?: string | undefined;
}

export interface FetchDataRequest extends FetchParams {
  requestKey: string;
  /** Absent when streaming is off. */
  streamId?: string | undefined;
  /** The pages continue what the tab already shows. */
  isPaginatedData?: boolean | undefined;
  sqlNextToken?: string | undefined;
}

/** Where the next page starts: a key, or the token of a statement. */
export type PagingKey = Item | { sql: string };

export interface PageOfItems {
  Items?: Item[] | undefined;
  Count?: number | undefined;
  ScannedCount?: number | undefined;
  ConsumedCapacity?: ConsumedCapacity | undefined;
  LastEvaluatedKey?: PagingKey | undefined;
  /** Only a statement has one. */
  NextToken?: string | undefined;
}

export type FetchStopReason =
  | 'complete'
  | 'repeated-token'
  | 'streaming-disabled'
  | 'item-limit'
  | 'page-limit'
  | 'scanned-item-limit'
  | 'time-limit';

/** `miliseconds`, `bytes` and `consumedCapacity` speak of one page, the others of the stream so far. */
export interface FetchPageStats {
  miliseconds: number;
  /** Length of the items as JSON text. */
  bytes: number;
  consumedCapacity: number;
  pages: number;
  matchedItems: number;
  scannedItems: number;
  elapsedMilliseconds: number;
  /** Only the last page has one. */
  stopReason?: FetchStopReason | undefined;
  /** The limit that was reached. */
  stopLimit?: number | undefined;
}

export interface FetchDataResult extends FetchDataRequest {
  path: string;
  /** "-1" when streaming is off. */
  streamId: string;
  isPaginatedData: boolean;
  willStreamMore: boolean;
  data: PageOfItems;
  stats: FetchPageStats;
}

export interface FetchDataFailure extends FetchDataRequest {
  path: string;
  error: RequestFailure;
}

/*
 * Writes of items
 */

export interface ExpressionMembers {
  ConditionExpression?: string | undefined;
  ExpressionAttributeNames?: Record<string, string> | undefined;
  ExpressionAttributeValues?: Item | undefined;
  ReturnValuesOnConditionCheckFailure?: 'ALL_OLD' | 'NONE' | undefined;
}

interface SingleWriteMembers extends ExpressionMembers {
  TableName: string;
  ReturnValues?: 'ALL_NEW' | 'ALL_OLD' | 'NONE' | 'UPDATED_NEW' | 'UPDATED_OLD' | undefined;
}

export interface PutRequest extends SingleWriteMembers {
  Item: Item;
}
export interface DeleteRequest extends SingleWriteMembers {
  Key: Item;
}
export interface UpdateRequest extends SingleWriteMembers {
  Key: Item;
  UpdateExpression?: string | undefined;
}

/** One entry of a transaction; it has exactly one of the members. */
export interface TransactWriteEntry {
  ConditionCheck?: (ExpressionMembers & { TableName: string; Key: Item; ConditionExpression: string }) | undefined;
  Put?: (ExpressionMembers & { TableName: string; Item: Item }) | undefined;
  Update?: (ExpressionMembers & { TableName: string; Key: Item; UpdateExpression: string }) | undefined;
  Delete?: (ExpressionMembers & { TableName: string; Key: Item }) | undefined;
}

export interface TransactWriteRequest {
  TransactItems: TransactWriteEntry[];
  ClientRequestToken?: string | undefined;
}

export type ItemWrite =
  | { operationType: 'PUT'; params: PutRequest }
  | { operationType: 'DELETE'; params: DeleteRequest }
  | { operationType: 'UPDATE'; params: UpdateRequest }
  | { operationType: 'TRANSACT_WRITE' | 'TRANSACT_WRITE_ITEMS'; params: TransactWriteRequest };

interface QueuedWrite {
  /** For a transaction the table whose profile and region it runs in. */
  tablePath: string;
  /** Results are matched by it. */
  id: string;
  /** Milliseconds since 1970 with two decimals, as text. */
  startDate: string;
  isLoading: boolean;
  /** Why the last attempt failed. */
  error?: ItemOperationFailure | undefined;
  /** Where the change was made. */
  source?: 'grid' | 'editor' | 'bulk' | 'undo' | 'mcp' | undefined;
  /** A change of the key, done as one transaction. */
  keyChange?: { oldKey: Item; newKey: Item } | undefined;
  isInsert?: boolean | undefined;
  /** The entry of the change history that this write takes back. */
  undoOf?: string | undefined;
  /** Takes it back whatever the item looks like now. */
  undoForce?: boolean | undefined;
}

/** One change of an item; the answer carries every member back. */
export type ItemOperation = QueuedWrite & ItemWrite;

export type ItemOperationFailure = DynamoOperationError | DataRequestError;

/** An item as it was before a transaction; `Item` is absent when there was none. Empty for a mere condition. */
export interface TransactionOldItem {
  TableName?: string | undefined;
  Key?: Item | undefined;
  Item?: Item | undefined;
  error?: { code?: string | undefined; message: string } | undefined;
}

export interface ItemWriteOutput {
  /** The item before the write, unless the request asked for something else; absent when there was none. */
  Attributes?: Item | undefined;
  ConsumedCapacity?: ConsumedCapacity | ConsumedCapacity[] | undefined;
  /** Of a transaction: one record for each of its entries. */
  oldItems?: TransactionOldItem[] | undefined;
}

/** Its `params` are the request as it was sent. It has either a `result` or an `error`. */
export type ItemOperationResult = ItemOperation & {
  result?: ItemWriteOutput | undefined;
  /** The item that did not meet the condition of the failed write; of a transaction, the first such item. */
  storedItem?: Item | undefined;
  /** Milliseconds since 1970 with two decimals, as text. */
  endDate: string;
};

/** What became of changes that were saved together, for a page that may not have heard it. */
export interface RecentWrites {
  tablePath: string;
  /** Of the table, partition key first; empty when they are not known. */
  keyNames: string[];
  /** How many changes there were. Those that neither succeeded nor failed had no answer when the program ended. */
  total: number;
  saved: number;
  failed: number;
  /** The keys of items whose changes had been sent by then. */
  unanswered: Item[];
  /** Whether further answers are still to come. */
  isRunning: boolean;
  /** Answers to writes that succeeded. The others may come in further messages. */
  results: ItemOperationResult[];
}

/*
 * Files
 */

export type ExportFormat = 'json' | 'csv';

export type SaveResultsRequest = {
  requestId: string;
  /** A path; in browser mode the name of a download. */
  fileName: string;
} & (
  | { items: LosslessValue[]; format: ExportFormat; contents?: undefined }
  | { contents?: string | undefined; items?: undefined; format?: undefined }
);

export type SaveResultsResult = { requestId: string; fileName: string } & (
  | { status: 'OK'; error?: undefined }
  | { error: string; status?: undefined }
);

/*
 * Whole tables
 */

export interface TableActionError {
  kind: FailureKind;
  name?: string | undefined;
  code: string;
  message: string;
}

export interface TruncateProgress {
  requestId: string;
  /** Items deleted so far. */
  done: number;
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

/*
 * PartiQL
 */

/** "sequential" stops at the first failure, "transaction" runs all or nothing. */
export type StatementBatchMode = 'sequential' | 'transaction';

export interface StatementBatchRequest {
  tablePath: string;
  requestId: string;
  statements: string[];
  mode?: StatementBatchMode | undefined;
}

export type StatementKind = 'select' | 'insert' | 'update' | 'delete' | 'unknown';

export interface StatementError {
  kind: FailureKind;
  code?: string | undefined;
  message: string;
  /** The stored item that made a condition fail. */
  item?: Item | undefined;
}

export interface StatementResult {
  statement: string;
  kind: StatementKind;
  ok: boolean;
  itemsReturned?: number | undefined;
  hasMoreItems?: boolean | undefined;
  consumedCapacity?: number | undefined;
  /** Of the whole transaction, when it was one. */
  durationMs: number;
  error?: StatementError | undefined;
}

export interface StatementBatchResult {
  requestId: string;
  mode: StatementBatchMode;
  /** Only the statements that were attempted. */
  results: StatementResult[];
  failedIndex?: number | undefined;
  /** Why a transaction or the whole request failed. */
  error?: StatementError | undefined;
  totalConsumedCapacity?: number | undefined;
  durationMs: number;
}
