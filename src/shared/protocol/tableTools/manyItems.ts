import type { Item } from '../../values/types';
import type { Outcome } from '../outcome';
import type { AttributeDefinition, KeySchemaElement, ReadParams } from '../tables';

/*
 * Copies into another table
 */

export type CopyItemsRequest =
  | { action: 'describeTable'; targetTablePath: string }
  | {
      action: 'copy';
      sourceTablePath: string;
      targetTablePath: string;
      items: Item[];
      mode: CopyMode;
      keyMapping?: KeyMapping | undefined;
    };

export type CopyMode = 'overwrite' | 'skip-existing';

/** Key attributes of the target and the attributes of the source that fill them. One left out keeps its name. */
export type KeyMapping = Record<string, string>;

/** The answer to "describeTable", else that to "copy". */
export type CopyItemsReply = Outcome<{ schema: CopyTargetSchema }, CopyError> | CopyItemsResult;

export interface CopyTargetSchema {
  tablePath: string;
  tableName: string;
  KeySchema: KeySchemaElement[];
  AttributeDefinitions: AttributeDefinition[];
}

export interface CopyItemsResult {
  copied: number;
  /** Left out because the target has an item with that key. */
  skipped: number;
  /** Those that are not known to be in the target, in the order of `index`, the place in the request's items. */
  failed: CopyFailure[];
  durationMs: number;
  /** Ended the request early; the counts say how far it came. */
  error?: CopyError | undefined;
}

export interface CopyFailure {
  index: number;
  key: Item;
  error: CopyError;
  /** It was sent, but no answer came: the target may hold it all the same. */
  isUnanswered?: true | undefined;
}

export interface CopyError {
  code: string;
  /** At most 2,000 characters. */
  message: string;
}

/*
 * One update for many items
 */

export type BulkUpdateRequest = BulkUpdateStart | { action: 'cancel'; requestId: string };

export type BulkUpdateStart = {
  action: 'update';
  requestId: string;
  tablePath: string;
  UpdateExpression: string;
  ConditionExpression?: string | undefined;
  ExpressionAttributeNames?: Record<string, string> | undefined;
  ExpressionAttributeValues?: Item | undefined;
  /** Unless false, an item that is gone stays gone. */
  skipMissing?: boolean | undefined;
  /** Updates at a time, 1 to 64; 8 when absent. */
  concurrency?: number | undefined;
} & (
  | {
      keys: Item[];
      /** What found them, if anything did: an item that it would no longer find is skipped. */
      source?: BulkUpdateSource | undefined;
    }
  | { source: BulkUpdateSource; keys?: undefined }
);

/** Every item that a request matches, from its first page on. */
export interface BulkUpdateSource {
  operationType: 'SCAN' | 'QUERY';
  params: ReadParams;
  /** At most 100,000, which is also the default. */
  maxItems?: number | undefined;
}

/** The answer to "update", else that to "cancel", which says whether such an update was running. */
export type BulkUpdateReply = BulkUpdateResult | { requestId: string; cancelled: boolean };

export interface BulkUpdateResult {
  requestId: string;
  /** Distinct keys to update. Those that were neither updated nor skipped nor failed were not tried. */
  total: number;
  /** The progress events have brought the items. */
  updated: number;
  /** Those that are not known to be updated, though they were tried. */
  failed: number;
  /** Left as they are: the source would no longer find them, or they fail a condition that the user gave besides it. */
  skipped: number;
  /** How many of those that failed were sent without an answer: they may be updated all the same. */
  unanswered: number;
  /** The first of those that failed. */
  failures: BulkUpdateFailure[];
  cancelled: boolean;
  durationMs: number;
  /** Ended the run early or left items out. */
  error?: BulkUpdateError | undefined;
}

export interface BulkUpdateFailure {
  key: Item;
  error: BulkUpdateError;
  /** The item is gone or does not meet the condition, and is as it was. */
  conditionFailed: boolean;
  /** It was sent, but no answer came. */
  isUnanswered?: true | undefined;
}

export interface BulkUpdateChange {
  /** The change has it in RECENT_WRITES_RESULT too. */
  id: string;
  key: Item;
  /** The item as it was; absent when there was none. */
  before?: Item | undefined;
}

export interface BulkUpdateProgress {
  requestId: string;
  tablePath: string;
  phase: 'collecting' | 'updating' | 'done';
  /** Keys found while collecting, then keys dealt with. */
  done: number;
  /** 0 while collecting. */
  total: number;
  updated: number;
  failed: number;
  skipped: number;
  cancelled: boolean;
  /** What was updated since the last event: an answer with all of it could be too large to arrive. */
  changes: BulkUpdateChange[];
  /** At the end: keys of items that are as they were and can be sent again, for they were not tried or refused. */
  left?: Item[] | undefined;
}

export type BulkUpdateError = CopyError;
