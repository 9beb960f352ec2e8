import type { Item } from '../../values/types';
import type { DynamoOperationError } from '../operationErrors';
import type { Outcome } from '../outcome';

/** A single write that the operation builder wrote as a program. */
export interface ExecuteOperationRequest {
  /** Read for its parameters, never run. */
  code: string;
  profileName: string;
  /** Absent: the region of the table path, else the profile's own. */
  region?: string | undefined;
  tablePath?: string | undefined;
  operationType?: 'update' | 'delete' | 'put' | undefined;
}

export interface ExecuteTransactionRequest {
  tablePath: string;
  transactionType: 'transactWrite' | 'transactGet';
  /** Each has one member, named after its kind, as in `{ Put: { Item: … } }`. */
  transactItems: Record<string, Item>[];
}

export type ExecuteReply = (
  | { /** The answer of DynamoDB. */ result: unknown; error?: undefined }
  | { error: Partial<DynamoOperationError> & { message: string } }
) & {
  /** The request that failed, when it is known. */
  params?: object | undefined;
};

export const TERMINAL_DB_METHODS = [
  'get',
  'put',
  'update',
  'delete',
  'query',
  'scan',
  'batchGet',
  'batchWrite',
  'transactGet',
  'transactWrite',
] as const;
export type TerminalDbMethod = (typeof TERMINAL_DB_METHODS)[number];

/** A call of the user's own script, with the values of the AWS document client. */
export interface TerminalRequest {
  tablePath: string;
  method: TerminalDbMethod;
  /** A set stands in it as `{ wrapperName: 'Set', values, type }`. */
  params?: Record<string, unknown> | undefined;
}

export interface TerminalError {
  message: string;
  name?: string | undefined;
  code?: string | undefined;
  statusCode?: number | undefined;
}

export type TerminalReply = Outcome<{ result: unknown }, TerminalError>;
