import type { FailureKind } from './failureKinds';

/**
 * A value made safe to show: plain JSON of bounded size.
 * An object with a `$type` stands for what JSON cannot hold or what was cut.
 */
export type Preview = null | string | number | boolean | Preview[] | { [name: string]: Preview };

export type ItemPreview = { [name: string]: Preview };

/** Paths start with "$", as in $.address.lines[2]. */
export interface DiffEntry {
  path: string;
  type: 'added' | 'removed' | 'changed';
  serverValue?: Preview | undefined;
  attemptedValue?: Preview | undefined;
}

export interface SimulatedChange {
  action: string;
  path?: string | undefined;
  /** Absent for a removal. */
  value?: Preview | undefined;
  expression?: string | undefined;
}

/** What a write tried: the item of a PUT, else a record with its `operation`. */
export type AttemptedWrite =
  | ItemPreview
  | {
      operation: string;
      changes?: SimulatedChange[] | undefined;
      expression?: string | undefined;
      condition?: string | undefined;
    };

export interface ConflictRecord {
  /** "PUT", "UPDATE", "DELETE", "CONDITION_CHECK", "TRANSACT_WRITE", "UNKNOWN" or another name in upper case. */
  operationType: string;
  /** The stored item, as it came with the failure. */
  serverItem?: ItemPreview | undefined;
  attempted: AttemptedWrite;
  diff: DiffEntry[];
  diffTruncated: boolean;
  itemUnavailable: boolean;
  /** These three are set for an entry of a transaction. */
  operationIndex?: number | undefined;
  reasonCode?: string | undefined;
  reasonMessage?: string | undefined;
}

export interface CancellationReasonSummary {
  operationIndex: number;
  operationType: string;
  code?: string | undefined;
  message?: string | undefined;
  itemReturned: boolean;
}

/** Why a condition failed: the stored item against what the write tried. */
export interface ConditionalConflict {
  type: 'conditional-check' | 'transaction-canceled';
  conflicts: ConflictRecord[];
  /** One for each entry of a transaction. */
  reasons?: CancellationReasonSummary[] | undefined;
  itemUnavailableMessage?: string | undefined;
}

/** What is known of every request that AWS refused or that did not reach it. */
export interface AwsRequestError {
  kind: FailureKind;
  name: string;
  message: string;
  code?: string | undefined;
  statusCode?: number | undefined;
  requestId?: string | undefined;
  retryable?: boolean | undefined;
}

export interface DynamoOperationError extends AwsRequestError {
  /** Of a write without an answer: whether the table may have taken it all the same. */
  outcome?: 'unknown' | 'not-sent' | undefined;
  /** ISO 8601. */
  time?: string | undefined;
  stack?: string | undefined;
  conditionalConflict?: ConditionalConflict | undefined;
}
