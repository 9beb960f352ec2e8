import type { Item } from '../../values/types';
import type { FailureKind } from '../failureKinds';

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
