import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { SaveResultsRequest } from '../../../shared/protocol/tables';
import { exportErrorText, saveTextFile, writeExportFile } from '../exportFile';
import { serveRequest } from '../requests/serveRequest';

/** Saves what the page shows: the items of a grid, or a ready text. */
export function handleSaveResultsRequest(send: SendFunction): Listener<'SAVE_RESULTS_REQUEST'> {
  const serve = serveRequest('SAVE_RESULTS_REQUEST', {
    accepts: { requestId: 'text', fileName: 'text?', items: 'list?', format: 'text?', contents: 'text?' },
    echo: ({ requestId, fileName }) => ({ requestId, fileName }),
    run: async request => {
      await saveResults(request);
      return { status: 'OK' as const };
    },
    fail: failure => ({ error: exportErrorText(failure) }),
  });
  return async (event, request) => send('SAVE_RESULTS_RESULT', await serve(event, request));
}

async function saveResults({ fileName, format, items, contents }: SaveResultsRequest): Promise<void> {
  if (items && format) return writeExportFile({ destination: fileName, format, batches: [{ items }] });
  // A text in their place would empty the file and look like a success.
  if (items || format) throw new Error('Items can only be saved together with a format.');
  return saveTextFile(fileName, contents ?? '');
}
