/*
 * Runs one DocumentClient call that a user's script names by method and parameters. The request
 * passes two checks, its legacy conditions are encoded, the table makes the call, and the answer
 * is turned into a document reply. A failure comes back as a plain error record in the reply
 * instead of being thrown.
 */
import type { Handler } from '../../../shared/protocol/messaging';
import { TERMINAL_DB_METHODS } from '../../../shared/protocol/tableTools';
import { tableNotAvailable, toDataRequestError } from '../dataRequestError';
import { withOutcome } from '../items/writeOutcome';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { toDocumentReply } from './documentReply';
import { encodeLegacyConditions } from './legacyConditions';

const WRITES: readonly string[] = ['put', 'update', 'delete', 'batchWrite', 'transactWrite'];

/**
 * Makes one call of the user's own script, with the credentials and in the region of the table. It may name any other
 * table there.
 */
export function handleTerminalDbOperation(store: TableFinder): Handler<'TERMINAL_DB_OPERATION'> {
  return serveTable('TERMINAL_DB_OPERATION', store, {
    accepts: { method: 'any', params: 'record?' },
    invalid: 'The parameters of a call must be an object.',
    notLoaded: tableNotAvailable,
    echo: () => ({}),
    run: async (table, { method, params = {} }) => {
      // The name indexes the table object below, so the list keeps a script from reaching other
      // members of it.
      if (!TERMINAL_DB_METHODS.includes(method)) {
        throw new Error(`Unsupported DocumentClient method "${method}". Supported: ${TERMINAL_DB_METHODS.join(', ')}.`);
      }
      if (method.startsWith('transact') && !Array.isArray(params.TransactItems)) {
        throw new Error(`The parameters of ${method} need a list named TransactItems.`);
      }
      return { result: toDocumentReply(await table[method](encodeLegacyConditions(params) as never)) };
    },
    fail: (failure, { method }) => {
      const error = toDataRequestError(failure);
      // For a write the message also tells what became of it; a failed get or scan keeps its plain
      // error.
      const { message, name, code, statusCode } = WRITES.includes(method) ? withOutcome(error, failure) : error;
      return { error: { message, name, code, statusCode } };
    },
  });
}
