import type { DynamoOperationError } from '../../../shared/protocol/operationErrors';
import { readMember, walkCauses } from '../../../shared/text/causes';
import { isTransientError } from '../../../shared/text/failureKind';
import { withLostAnswer } from '../../../shared/text/lostAnswer';

const MAX_CAUSES = 5;

/** Whether the table may have taken a write that failed; undefined when it answered that it did not. */
export function writeOutcomeOf(failure: unknown): DynamoOperationError['outcome'] {
  if (!isTransientError(failure)) return undefined;
  return [...walkCauses(failure, MAX_CAUSES)].some(isConnectionFailure) ? 'not-sent' : 'unknown';
}

/** Says in the error of a write that its answer got lost, so that nobody repeats it without looking. */
export function withOutcome<Failure extends { message: string }>(error: Failure, failure: unknown) {
  const outcome = writeOutcomeOf(failure);
  if (outcome !== 'unknown') return { ...error, outcome };
  return { ...error, outcome, message: withLostAnswer(error.message), retryable: false };
}

/** Whether there never was a connection to send anything over. */
function isConnectionFailure(cause: unknown): boolean {
  return (
    ['connect', 'getaddrinfo'].includes(String(readMember(cause, 'syscall'))) ||
    /did not establish a connection|proxy did not connect/i.test(String(readMember(cause, 'message')))
  );
}
