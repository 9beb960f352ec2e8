/*
 * Takes a list of PartiQL statements, works out which tables they write, and waits for running
 * saves of those tables before it starts. Blank entries are dropped, and the rest runs either in
 * sequence or as one transaction. The capacity of the results is added up, and the outer function
 * puts the elapsed time on the reply.
 */
import type { Handler } from '../../../shared/protocol/messaging';
import type { StatementBatchMode } from '../../../shared/protocol/tables';
import { writtenTablePaths } from '../../../shared/text/statementTables';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { tableNotAvailable } from '../dataRequestError';
import { runningSaves } from '../items/itemOperationHandlers';
import { requireOpenedTable } from '../items/requireSameTable';
import type { Cancellation } from '../requests/serveRequest';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { runStatements } from './runStatements';
import { runTransaction } from './runTransaction';
import { toStatementError } from './toStatementError';

/** Runs the PartiQL statements of a tab one after another, or all or nothing. */
export function handleExecuteStatementRequest(
  store: TableFinder,
  { running }: { running?: Cancellation<unknown> } = {},
): Handler<'EXECUTE_STATEMENT_REQUEST'> {
  const serve = serveTable('EXECUTE_STATEMENT_REQUEST', store, {
    accepts: { requestId: 'text', statements: 'list', mode: 'any' },
    notLoaded: tableNotAvailable,
    // Any mode other than "transaction" is reported as "sequential", which matches the choice made
    // when the batch runs.
    echo: ({ requestId, mode }) => ({ requestId, mode: mode === 'transaction' ? mode : 'sequential' }),
    // Only a batch that has done nothing yet fails for expired credentials.
    isRepeatable: true,
    running,
    run: async (table, { tablePath, statements, mode }, signal) => {
      // A bulk edit may take minutes, and reading undoes nothing.
      const written = writtenTablePaths(statements.map(String), tablePath);
      // Statements can write to tables other than the selected one, so each written path is
      // awaited.
      await Promise.all(written.map(path => runningSaves.untilSaved(path, signal)));
      signal.throwIfAborted();
      // A batch that writes nothing has an empty list here, so it neither waits nor needs this
      // check.
      if (written.length > 0) await requireOpenedTable(table);
      return runBatch(table, { statements, mode, signal });
    },
    fail: failure => ({ results: [], error: toStatementError(failure) }),
  });
  return async (event, request) => {
    // The clock starts before the request is served, so time spent waiting for saves is part of
    // the duration.
    const start = performance.now();
    const result = await serve(event, request);
    return { ...result, durationMs: Math.round(performance.now() - start) };
  };
}

interface Batch {
  statements: readonly unknown[];
  mode: StatementBatchMode;
  signal: AbortSignal;
}

async function runBatch(table: DynamoTable, { statements, mode, signal }: Batch) {
  // For example, a list of one SELECT, a blank string and the number 5 leaves one statement. If
  // nothing is left the batch fails instead of giving an empty result.
  const batch = statements.filter(statement => typeof statement === 'string' && statement.trim() !== '') as string[];
  if (batch.length === 0) throw new Error('No PartiQL statements to execute.');
  const outcome = await (mode === 'transaction' ? runTransaction(table, batch) : runStatements(table, batch, signal));
  // A result without a capacity counts as 0; otherwise one missing value would turn the sum into
  // NaN.
  const capacities = outcome.results.map(({ consumedCapacity = 0 }) => consumedCapacity);
  return { ...outcome, totalConsumedCapacity: capacities.reduce((sum, units) => sum + units, 0) };
}
