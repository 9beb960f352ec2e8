import type { Item } from '../../values/types';
import type { ConsumedCapacity } from './descriptions';
import type { RequestFailure } from './failures';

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
  /** The pages must have everything that was written before, where the service can promise that. Costs twice as much. */
  isConsistent?: boolean | undefined;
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
