import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { SaveResultsRequest } from '../../../shared/protocol/tables';
import { logger } from '../../logging/logger';
import { exportErrorText, saveTextFile, writeExportFile } from '../exportFile';

/** Saves what the page shows: the items of a grid, or a ready text. */
export function handleSaveResultsRequest(send: SendFunction): Listener<'SAVE_RESULTS_REQUEST'> {
  return async (_event, request) => {
    const { requestId, fileName, format, items } = request;
    logger.info('SAVE_RESULTS_REQUEST', { fileName, format, items: items?.length });
    try {
      await saveResults(request);
      send('SAVE_RESULTS_RESULT', { requestId, status: 'OK', fileName });
    } catch (failure) {
      logger.error('Failed to save results', failure);
      send('SAVE_RESULTS_RESULT', { requestId, error: exportErrorText(failure), fileName });
    }
  };
}

async function saveResults({ fileName, format, items, contents }: SaveResultsRequest): Promise<void> {
  if (items && format) return writeExportFile({ destination: fileName, format, batches: [{ items }] });
  // A text in their place would empty the file and look like a success.
  if (items || format) throw new Error('Items can only be saved together with a format.');
  return saveTextFile(fileName, contents ?? '');
}
