/*
 * Validates a list of transaction actions against the key of the selected table, then sends them
 * as one read or one write. Reads go out at once, while writes first wait for running saves of the
 * same table and carry a fresh token. A failure becomes a plain code and message, except for a
 * write cancelled by a condition, which is returned with its conflicts and parameters.
 */
import { randomUUID } from 'node:crypto';
import type { Handler } from '../../../shared/protocol/messaging';
import { parseTablePath } from '../../../shared/text/tablePath';
import { addressActions, validateTransactItems } from '../../../shared/text/transactItems';
import { toDynamoOperationError } from '../conflicts';
import { toDataRequestError } from '../dataRequestError';
import { readKeyNames } from '../items/itemKeys';
import { runningSaves } from '../items/itemOperationHandlers';
import { sendTransaction, withToken } from '../items/runItemTransaction';
import { withOutcome } from '../items/writeOutcome';
import type { Cancellation } from '../requests/serveRequest';
import { serveTable, type TableFinder } from '../requests/serveTable';

/** Reads or writes several items of a table all or not at all. */
export function handleExecuteTransaction(
  store: TableFinder,
  { running }: { running?: Cancellation<unknown> } = {},
): Handler<'EXECUTE_TRANSACTION'> {
  return serveTable('EXECUTE_TRANSACTION', store, {
    accepts: { transactionType: 'text', transactItems: 'any' },
    notLoaded: tablePath => `Table "${tablePath}" is not available.`,
    echo: () => ({}),
    running,
    run: async (table, { tablePath, transactionType, transactItems }, signal) => {
      if (transactionType !== 'transactWrite' && transactionType !== 'transactGet') {
        throw new Error(`Unsupported transaction type "${transactionType}".`);
      }
      // The key names are needed to find missing key attributes and actions on the same item, so
      // they are read before anything is checked.
      const TransactItems = validateTransactItems(
        transactionType,
        transactItems,
        table.tableName,
        await readKeyNames(table),
      );
      const request = { TransactItems } as never;
      if (transactionType === 'transactGet') return { result: await table.transactGet(request) };
      await runningSaves.untilSaved(tablePath, signal);
      signal.throwIfAborted();
      // The token is drawn once for each request: sending that request again is carried out once,
      // while a new request from the user counts as a new transaction.
      return { result: await sendTransaction(table, withToken(randomUUID(), request)) };
    },
    fail: (failure, { tablePath, transactionType, transactItems }) => {
      const { code, message } = toDataRequestError(failure);
      if (transactionType === 'transactWrite' && code === 'TransactionCanceledException') {
        // Actions may leave out their table name, so it is filled in from the table path before
        // the conflict is worked out.
        const params = { TransactItems: addressActions(transactItems, parseTablePath(tablePath).tableName) };
        const error = toDynamoOperationError(failure, 'TRANSACT_WRITE', params);
        // A transaction can also be cancelled for other reasons; without a conflict it falls
        // through to the plain error.
        if (error.conditionalConflict) return { error, params };
      }
      const error = { code, message };
      return { error: transactionType === 'transactWrite' ? withOutcome(error, failure) : error };
    },
  });
}
