import type { DynamoOperationError } from '../../shared/protocol/operationErrors';
import { failureKindOf } from '../../shared/text/failureKind';
import { cutText } from '../../shared/text/preview';
import { describeConditionalConflict, type SentWrite } from './conflictReport/describeConflict';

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
    kind: failureKindOf(failure),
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
