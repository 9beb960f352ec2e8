/*
 * Serves requests to export a table to a local file. The listener returns at once, and everything
 * after that goes out as `EXPORT_RESULT` messages: progress from `report`, then one last message
 * with `finish` true, built by `run` or `fail`. The count of written items is kept in `run` and
 * travels to `fail` on the error itself.
 */
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { readMember } from '../../../shared/text/causes';
import { logger } from '../../logging/logger';
import { exportErrorText } from '../../tables/exportFile';
import type { RunningRequests } from '../../tables/requests/RunningRequests';
import { serveRequest } from '../../tables/requests/serveRequest';
import type { TableFinder } from '../../tables/requests/serveTable';
import type { RetryOptions } from '../../tables/retry';
import { exportToFile } from './exportToFile';
import { echoExport, refuseRepeated } from './requestIds';

export interface ExportServices {
  running: RunningRequests;
  retry?: RetryOptions;
}

/** Exports a whole table to a file of this computer. Comes back once that has begun: it may take hours. */
export function handleExportRequest(
  send: SendFunction,
  store: TableFinder,
  { running, retry }: ExportServices,
): Listener<'EXPORT_REQUEST'> {
  const serve = serveRequest('EXPORT_REQUEST', {
    accepts: { requestId: 'text?', tablePath: 'text?', path: 'text?', estimatedTotal: 'number?' },
    echo: echoExport,
    running: refuseRepeated(running, 'An export with this request ID is already running'),
    run: async ({ requestId, tablePath, path, estimatedTotal }, signal) => {
      let done = 0;
      const report = (itemCount: number) => {
        done = itemCount;
        send('EXPORT_RESULT', { requestId, done, estimatedTotal, finish: false });
      };
      try {
        // Checked inside the block, so a missing path is answered like other failed exports, with
        // a count of 0.
        if (!tablePath) throw new Error('Table path is required');
        if (!path) throw new Error('Export destination is required');
        report(0);
        await exportToFile(store, { tablePath, path, signal, onProgress: report, retry });
      } catch (failure) {
        // `fail` sees nothing of the variables here, so the count goes along on the error, for
        // instance 250 when the second page fails.
        throw Object.assign(failure as Error, { done });
      }
      logger.info('Table exported', { requestId, tablePath, done });
      return { done, estimatedTotal, finish: true };
    },
    fail: (failure, _request, cancelled) => {
      const error = exportErrorText(failure);
      // A repeated id is refused before `run` is entered, so its error has no count and the answer
      // leaves out `cancelled` and `done`.
      const done = readMember(failure, 'done') as number | undefined;
      // Without a count it has not begun.
      return done === undefined ? { error, finish: true as const } : { error, cancelled, done, finish: true as const };
    },
  });
  return (event, request) => {
    void serve(event, request).then(result => send('EXPORT_RESULT', result));
  };
}
