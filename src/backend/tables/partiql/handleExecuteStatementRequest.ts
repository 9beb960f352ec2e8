import type { Handler } from '../../../shared/protocol/messaging';
import type { StatementBatchRequest, StatementBatchResult } from '../../../shared/protocol/tables';
import { runWithCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { logger } from '../../logging/logger';
import { runStatements, type StatementBatchOutcome } from './runStatements';
import { runTransaction } from './runTransaction';
import { toStatementError } from './toStatementError';

type Tables = Pick<ProfileStore, 'getTableByPath'>;

/** Runs the PartiQL statements of a tab one after another, or all or nothing. */
export function handleExecuteStatementRequest(store: Tables): Handler<'EXECUTE_STATEMENT_REQUEST'> {
  return async (_event, request) => {
    const start = performance.now();
    const { requestId } = request;
    const mode = request.mode === 'transaction' ? 'transaction' : 'sequential';
    const finish = (outcome: StatementBatchOutcome): StatementBatchResult => {
      return { requestId, mode, ...outcome, durationMs: Math.round(performance.now() - start) };
    };
    try {
      const outcome = await runBatch(store, { ...request, mode });
      const capacities = outcome.results.map(({ consumedCapacity = 0 }) => consumedCapacity);
      return { ...finish(outcome), totalConsumedCapacity: capacities.reduce((sum, units) => sum + units, 0) };
    } catch (failure) {
      const error = toStatementError(failure);
      logger.error('EXECUTE_STATEMENT_REQUEST', request.tablePath, error.code, error.message);
      return finish({ results: [], error });
    }
  };
}

async function runBatch(
  store: Tables,
  { tablePath, statements, mode }: StatementBatchRequest,
): Promise<StatementBatchOutcome> {
  const batch = statements.filter(statement => typeof statement === 'string' && statement.trim() !== '');
  logger.info('EXECUTE_STATEMENT_REQUEST', tablePath, mode, batch.length);
  if (batch.length === 0) throw new Error('No PartiQL statements to execute.');
  const table = store.getTableByPath(tablePath);
  if (!table) throw new Error(`Table "${tablePath}" is not available. Reload the profile and try again.`);
  const run = mode === 'transaction' ? runTransaction : runStatements;
  return runWithCredentialRefresh(table, () => run(table, batch));
}
