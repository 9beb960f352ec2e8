/*
 * Builds the handler that starts and cancels bulk updates. A start passes through serve, where the
 * request is checked and registered under its requestId before bulkUpdateItems runs in its turn
 * among the saves of the table. A cancel goes straight to the same RunningRequests, which is
 * created once per handler unless passed in, so both must share it for a cancel to find its
 * update.
 */
import type { Handler, SendFunction } from '../../../shared/protocol/messaging';
import type { BulkUpdateRequest } from '../../../shared/protocol/tableTools';
import { toItemError } from '../copy/toItemError';
import { tableNotAvailable } from '../dataRequestError';
import { runningSaves, journal as sharedJournal } from '../items/itemOperationHandlers';
import type { WriteJournal } from '../items/WriteJournal';
import { RunningRequests } from '../requests/RunningRequests';
import { serveTable, type TableFinder } from '../requests/serveTable';
import type { RetryOptions } from '../retry';
import { BulkUpdateReport } from './BulkUpdateReport';
import { bulkUpdateItems } from './bulkUpdateItems';
import { checkBulkUpdate } from './checkBulkUpdate';

const NOTHING = { total: 0, updated: 0, failed: 0, skipped: 0, unanswered: 0, failures: [] };

export interface BulkUpdateOptions {
  running?: RunningRequests;
  journal?: WriteJournal;
  now?: () => number;
  retry?: RetryOptions;
}

/** Applies one update to many items, or cancels that. What was updated stays so, and the page hears of each item. */
export function handleBulkUpdateRequest(
  send: SendFunction,
  store: TableFinder,
  { running = new RunningRequests(), journal = sharedJournal, now = Date.now, retry }: BulkUpdateOptions = {},
): Handler<'BULK_UPDATE_REQUEST'> {
  const serve = serveTable('BULK_UPDATE_REQUEST', store, {
    accepts: {
      action: 'any',
      requestId: 'any',
      keys: 'any',
      source: 'any',
      UpdateExpression: 'text?',
      ConditionExpression: 'text?',
      ExpressionAttributeNames: 'record?',
      ExpressionAttributeValues: 'record?',
      skipMissing: 'boolean?',
      concurrency: 'number?',
    },
    echo: ({ requestId }) => ({ requestId }),
    notLoaded: tableNotAvailable,
    running: {
      // The check comes first because the lookup relies on a requestId. The duplicate test must
      // precede running.run, since a cancel names an update by that id alone.
      run: (request, work) => {
        checkBulkUpdate(request);
        if (running.isRunning(request.requestId)) throw duplicateRequest(request.requestId);
        return running.run(request, work);
      },
    },
    // The check is repeated because the narrowing done in running.run does not carry over to this
    // callback's own request parameter.
    run: async (table, request, signal) => {
      checkBulkUpdate(request);
      const { requestId, tablePath } = request;
      const report = new BulkUpdateReport({ requestId, tablePath, signal, send, now });
      try {
        // The program does not end in the middle of an update, and other work on the table waits for its end.
        const update = () => bulkUpdateItems(table, request, { signal, report, journal, retry });
        return await runningSaves.runInTurn(update, tablePath, signal);
      } finally {
        // Reached after success, failure or cancellation alike, so the report enters its last
        // phase even when bulkUpdateItems throws.
        report.enter('done');
      }
    },
    // Gives a failed request the same count members as a finished one, all zero, with the error
    // beside them.
    fail: (failure, _request, cancelled) => ({ ...NOTHING, cancelled, error: toItemError(failure) }),
  });
  return async (event, request) => {
    if (request?.action === 'cancel') return cancelBulkUpdate(running, request);
    const start = now();
    // Measured around the whole of serve, so time spent waiting for a turn counts too. Being
    // spread last, it replaces a durationMs in the answer.
    return { ...(await serve(event, request)), durationMs: now() - start };
  };
}

function cancelBulkUpdate(running: RunningRequests, { requestId }: BulkUpdateRequest) {
  return { requestId, cancelled: running.cancel(requestId) };
}

function duplicateRequest(requestId: string): Error {
  const message = `A bulk update with id ${requestId} is already running.`;
  return Object.assign(new Error(message), { code: 'DUPLICATE_REQUEST' });
}
