/*
 * Sends one import request and turns the backend's success or error message into a promise.
 * Answers are matched by requestId, so several imports can wait at once if their ids differ.
 */
import type { ImportTableDescription, ImportTableRequest } from '../../../../shared/protocol/transfer';
import { platform } from '../../../platform';
import { listenIpc } from '../../../utils/listenIpc';
import { awaitAnswer } from './awaitAnswer';

/** Comes back when AWS has accepted the import. Fails with a sentence for the user. */
export function importTable(request: ImportTableRequest): Promise<ImportTableDescription | undefined> {
  const { requestId } = request;
  return awaitAnswer(({ succeed, fail }) => {
    const { channelClient } = platform;
    const stops = [
      listenIpc(channelClient, 'IMPORT_TABLE_SUCCESS', (_event, answer) => {
        if (answer.requestId === requestId) succeed(answer.description);
      }),
      listenIpc(channelClient, 'IMPORT_TABLE_ERROR', (_event, answer) => {
        // An empty error text is replaced too, so the user gets a sentence.
        if (answer.requestId === requestId) fail(answer.error || 'Failed to start the table import.');
      }),
    ];
    // Sent after both listeners are attached, so no answer can be missed.
    channelClient.send('IMPORT_TABLE_REQUEST', request);
    return stops;
  });
}
