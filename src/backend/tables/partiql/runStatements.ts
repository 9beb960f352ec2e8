import type { ExecuteStatementOutput } from '@aws-sdk/client-dynamodb';
import type { StatementBatchResult, StatementResult } from '../../../shared/protocol/tables';
import { partiqlStatementKind } from '../../../shared/text/partiql';
import { isExpiredCredentialsError } from '../../connections/credentials/refresh/isExpiredCredentialsError';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { logger } from '../../logging/logger';
import { toStatementError } from './toStatementError';

export type StatementBatchOutcome = Pick<StatementBatchResult, 'results' | 'failedIndex' | 'error'>;

/** Runs statements one after another up to the first that fails. None begins after the signal. */
export async function runStatements(
  table: DynamoTable,
  statements: string[],
  signal: AbortSignal,
): Promise<StatementBatchOutcome> {
  const results: StatementResult[] = [];
  for (const [index, statement] of statements.entries()) {
    if (signal.aborted) break;
    const start = performance.now();
    const kind = partiqlStatementKind(statement);
    try {
      const { Items = [], NextToken, ConsumedCapacity } = await runStatement(table, statement);
      results.push({
        statement,
        kind,
        ok: true,
        itemsReturned: Items.length,
        hasMoreItems: NextToken !== undefined,
        consumedCapacity: ConsumedCapacity?.CapacityUnits,
        durationMs: Math.round(performance.now() - start),
      });
    } catch (failure) {
      // Nothing has been done yet, so that all can start again with new credentials.
      if (index === 0 && isExpiredCredentialsError(failure)) throw failure;
      const error = toStatementError(failure);
      logger.error('EXECUTE_STATEMENT_REQUEST', `statement ${index + 1} failed`, error.code);
      results.push({ statement, kind, ok: false, durationMs: Math.round(performance.now() - start), error });
      return { results, failedIndex: index };
    }
  }
  return { results };
}

async function runStatement(table: DynamoTable, Statement: string): Promise<ExecuteStatementOutput> {
  const input = { Statement, ReturnConsumedCapacity: 'TOTAL' } as const;
  try {
    return await table.sql({ ...input, ...conflictReturnFor(Statement) });
  } catch (failure) {
    // Some local databases refuse the member that they do not know.
    if (!/ReturnValuesOnConditionCheckFailure/i.test(String(failure))) throw failure;
    return table.sql(input);
  }
}

/** Lets a failed condition bring the stored item, which only these statements can ask for. */
export function conflictReturnFor(statement: string) {
  const isConditional = ['update', 'delete'].includes(partiqlStatementKind(statement));
  return isConditional ? ({ ReturnValuesOnConditionCheckFailure: 'ALL_OLD' } as const) : {};
}
