import type { Item } from '../../values/types';
import type { DynamoOperationError } from '../operationErrors';
import type { ConsumedCapacity } from './descriptions';
import type { DataRequestError } from './failures';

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
  /** Of the table that the change was made for: in another account or database, another one may have the name. */
  place?: string | undefined;
  /** Results are matched by it. */
  id: string;
  /** Milliseconds since 1970 with two decimals, as text. */
  startDate: string;
  isLoading: boolean;
  /** Why the last attempt failed. */
  error?: ItemOperationFailure | undefined;
  /** Where the change was made. */
  source?: 'grid' | 'editor' | 'bulk' | 'undo' | 'mcp' | undefined;
  /** The rows among which the user has added or edited the item. */
  madeAmong?: string | undefined;
  /** A change of the key, done as one transaction. */
  keyChange?: { oldKey: Item; newKey: Item } | undefined;
  isInsert?: boolean | undefined;
  /** Of a deletion: the change that waited for the item before, and comes back when the item stays. */
  replaces?: ItemOperation | undefined;
  /** The entry of the change history that this write takes back. */
  undoOf?: string | undefined;
  /** Takes it back whatever the item looks like now. */
  undoForce?: boolean | undefined;
  /** Shared by writes that can be taken back together. */
  batchId?: string | undefined;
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
  /** The page has found that somebody else had done the same before: this write has changed nothing. */
  isDoneByOthers?: boolean | undefined;
  /** Set by the page when nobody knows what others had written to the item just before. */
  isUncertain?: boolean | undefined;
  /** The page had sent it before without an answer, which may have been the one that did it. */
  isRepeated?: boolean | undefined;
  /** Milliseconds since 1970 with two decimals, as text. */
  endDate: string;
};

/** Work of a page that changes a table step by step, mostly many of its items. */
export interface TableWork {
  id: string;
  kind: 'copy' | 'import' | 'truncation' | 'statements' | 'script' | 'operation' | 'settings';
  tablePath: string;
  isOver?: boolean | undefined;
}

/** How far a page has been told of what was written. */
export interface KnownWrites {
  /** Another one each time that a page is loaded. */
  pageId: string;
  /** All writes up to this number, which grows with each. */
  upTo: number;
}

/** What became of changes that were saved together, for a page that may not have heard it. */
export interface RecentWrites {
  tablePath: string;
  /** Of the table, partition key first; empty when they are not known. */
  keyNames: string[];
  /** Whether the changes took others back. */
  isUndo: boolean;
  /** Whether what they took back were undos themselves. */
  isRedo?: boolean | undefined;
  /** How many changes there were. */
  total: number;
  saved: number;
  /** Those that were cut off when the program or the page ended do not count. */
  failed: number;
  /** Those of the failed that were never sent, because the save was stopped. */
  untried?: number | undefined;
  firstFailure?: ItemOperationResult | undefined;
  /** The keys of items whose changes had been sent but not answered by then. */
  unanswered: Item[];
  /** While they run, further answers come. */
  status: 'running' | 'over' | 'cut-off';
  /** Whether they were still under way when the page was opened. */
  wasRunning: boolean;
  /** Whether a page has heard of all of them since the program was started, in this browser or another one. */
  wasTold?: boolean;
  /** Answers to writes that succeeded, as far as the page may not know them. */
  results: ItemOperationResult[];
}

/** Changes that a page takes back together, one after another. */
export interface UndoRunNote {
  /** The `batchId` of its writes. */
  id: string;
  tablePath: string;
  total: number;
  /** Whether the changes are undos, which are taken back. */
  isRedo?: boolean | undefined;
  isOver?: boolean | undefined;
}
