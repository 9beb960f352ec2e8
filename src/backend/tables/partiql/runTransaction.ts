/*
 * Sends a list of PartiQL writes as one DynamoDB transaction and turns the single answer into one
 * result per statement. The list is checked first, and a list that breaks a rule throws before a
 * request is made. Afterwards the responses, or the cancellation reasons of a failure, are matched
 * to the statements by position, so the order of the list must not change on the way.
 */
import {
  type CancellationReason,
  ExecuteTransactionCommand,
  type ExecuteTransactionOutput,
} from '@aws-sdk/client-dynamodb';
import type { StatementError } from '../../../shared/protocol/tables';
import { failureKindOf } from '../../../shared/text/failureKind';
import { isWriteStatement, partiqlStatementKind } from '../../../shared/text/partiql';
import { isExpiredCredentialsError } from '../../connections/credentials/refresh/isExpiredCredentialsError';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { sendForItems } from '../../connections/table/sendForItems';
import { logger } from '../../logging/logger';
import { decodeStoredItem } from '../conflictReport/decodeStoredItem';
import { conflictReturnFor, type StatementBatchOutcome } from './runStatements';
import { toStatementError } from './toStatementError';

const MAX_STATEMENTS = 100;

/** Runs statements all or not at all. */
export async function runTransaction(table: DynamoTable, statements: string[]): Promise<StatementBatchOutcome> {
  // Stands outside the try block, so a refused list rejects the whole call instead of being
  // reported as a failure of its statements.
  checkTransaction(statements);
  const start = performance.now();
  // One request covers all statements, so they share one outcome and one duration.
  const describe = (ok: boolean) => {
    const durationMs = Math.round(performance.now() - start);
    return statements.map(statement => ({ statement, kind: partiqlStatementKind(statement), ok, durationMs }));
  };
  try {
    const { Responses = [], ConsumedCapacity } = await execute(table, statements);
    // Consumed capacity comes as a list with an entry per table: 2 and 4 units give 6. Without a
    // list the sum stays undefined rather than 0.
    const consumedCapacity = ConsumedCapacity?.reduce((sum, { CapacityUnits = 0 }) => sum + CapacityUnits, 0);
    // The capacity belongs to the transaction as a whole. Only the first result carries it, so
    // that adding up the results counts it once.
    return {
      results: describe(true).map((result, index) => ({
        ...result,
        itemsReturned: Responses[index]?.Item ? 1 : 0,
        ...(index === 0 && { consumedCapacity }),
      })),
    };
  } catch (failure) {
    // A transaction that failed has written nothing, so the caller can repeat all of it with new
    // credentials.
    if (isExpiredCredentialsError(failure)) throw failure;
    const error = toStatementError(failure);
    logger.error('EXECUTE_STATEMENT_REQUEST', 'transaction failed', error.code);
    // A cancelled transaction lists one reason per statement, in the same order. Other failures
    // bring no such list, and then only the error of the whole is set.
    const reasons = (failure as { CancellationReasons?: CancellationReason[] }).CancellationReasons ?? [];
    const results = describe(false).map((result, index) => ({
      ...result,
      error: toReasonError(reasons[index], error),
    }));
    // Finds the first statement with a reason of its own. With none the index is -1, and
    // failedIndex is left out of the outcome.
    const failedIndex = results.findIndex(result => result.error);
    return { results, error, ...(failedIndex >= 0 && { failedIndex }) };
  }
}

function checkTransaction(statements: string[]): void {
  if (statements.length > MAX_STATEMENTS) {
    throw new Error(
      `A PartiQL transaction accepts at most ${MAX_STATEMENTS} statements; received ${statements.length}.`,
    );
  }
  // Statements that are not recognised count as no write either. The message counts from 1, so
  // index 1 is reported as statement 2.
  const readAt = statements.findIndex(statement => !isWriteStatement(statement));
  if (readAt < 0) return;
  throw new Error(
    `Statement ${readAt + 1} is not a write (INSERT, UPDATE or DELETE); a PartiQL transaction cannot contain SELECT or unrecognised statements.`,
  );
}

function execute(table: DynamoTable, statements: string[]): Promise<Omit<ExecuteTransactionOutput, '$metadata'>> {
  // The stored item is asked for per statement, since an INSERT does not get that member while an
  // UPDATE or DELETE beside it does.
  const TransactStatements = statements.map(Statement => ({ Statement, ...conflictReturnFor(Statement) }));
  const command = new ExecuteTransactionCommand({ TransactStatements, ReturnConsumedCapacity: 'TOTAL' });
  return sendForItems(table.writingSdk, command);
}

/** Why this statement made the transaction fail; nothing when it did not. */
function toReasonError(reason: CancellationReason | undefined, whole: StatementError): StatementError | undefined {
  // Statements that were merely cancelled along with the others have the code None.
  if (!reason?.Code || reason.Code === 'None') return undefined;
  const { Code: code, Message, Item } = reason;
  return { kind: failureKindOf({ code }), code, message: Message || whole.message, item: decodeStoredItem(Item) };
}
