import type { DynamoOperationError } from '../../shared/protocol/operationErrors';
import type { ExpressionMembers } from '../../shared/protocol/tables';
import { describeConditionalConflict, type SentWrite } from './conflictReport/describeConflict';
import { cutText } from './conflictReport/preview';
import { normalizeWriteType, TRANSACT_ENTRY_KINDS } from './conflictReport/writeTypes';

const SINGLE_WRITES = ['PUT', 'UPDATE', 'DELETE'];

/** Asks for the stored item, should a condition fail. What the caller chose is kept. */
export function withConflictItemReturn<T extends object>(operationType: string, request: T): T {
  const type = normalizeWriteType(operationType);
  if (type === 'TRANSACT_WRITE') return withConflictItemsReturn(request);
  const { ConditionExpression }: ExpressionMembers = request;
  return SINGLE_WRITES.includes(type) && ConditionExpression?.trim() ? returnStoredItem(request) : request;
}

function withConflictItemsReturn<T extends { TransactItems?: unknown }>(request: T): T {
  if (!Array.isArray(request.TransactItems)) return request;
  const TransactItems = request.TransactItems.map(entry => {
    const kind = TRANSACT_ENTRY_KINDS.find(name => entry?.[name]);
    return kind ? { ...entry, [kind]: returnStoredItem(entry[kind]) } : entry;
  });
  return { ...request, TransactItems };
}

function returnStoredItem<T extends object>(request: T): T {
  const { ReturnValuesOnConditionCheckFailure = 'ALL_OLD' }: ExpressionMembers = request;
  return { ...request, ReturnValuesOnConditionCheckFailure };
}

/** Asks for the item as it was before the write. Transactions cannot return it. */
export function withOldItemReturn<T extends object>(operationType: string, request: T): T {
  if (!SINGLE_WRITES.includes(normalizeWriteType(operationType))) return request;
  const { ReturnValues = 'ALL_OLD' }: { ReturnValues?: unknown } = request;
  return { ...request, ReturnValues };
}

/**
 * The record of a failed write, of bounded size and safe to show.
 * The request is the one that was sent, with its values in the program's own form.
 */
export function toDynamoOperationError(
  failure: unknown,
  operationType: string,
  request: SentWrite,
): DynamoOperationError {
  const members = typeof failure === 'object' && failure !== null ? (failure as Record<string, unknown>) : {};
  const text = (name: string) => (typeof members[name] === 'string' ? cutText(members[name]) : undefined);
  return {
    name: text('name') ?? 'DynamoDBError',
    message:
      text('message') || (typeof failure === 'string' ? cutText(failure) : text('name')) || 'DynamoDB operation failed',
    code: text('code'),
    requestId: text('requestId'),
    statusCode: typeof members.statusCode === 'number' ? members.statusCode : undefined,
    retryable: typeof members.retryable === 'boolean' ? members.retryable : undefined,
    time: members.time instanceof Date ? members.time.toISOString() : text('time'),
    stack: text('stack'),
    conditionalConflict: describeConditionalConflict(members, operationType, request),
  };
}
