import type { StatementBatchResult, StatementError, StatementResult } from '../../../../shared/protocol/tables';
import { failureCauseOf } from '../../../../shared/text/failureKind';

/** Whether a statement that writes was on its way when the answer got lost: nobody knows if it was carried out. */
export function isPerhapsApplied(result: StatementResult, { error: failureOfAll }: StatementBatchResult): boolean {
  const { ok, kind, error = failureOfAll } = result;
  return !ok && kind !== 'select' && error !== undefined && isAnswerLost(error);
}

function isAnswerLost(error: StatementError): boolean {
  const isRefused = error.code === 'ECONNREFUSED';
  return !isRefused && ['timeout', 'no-connection', 'server-error'].includes(failureCauseOf(error));
}
