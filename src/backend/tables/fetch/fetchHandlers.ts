import { randomBytes } from 'node:crypto';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { type FetchStreamRegistry, SINGLE_PAGE_ID } from './FetchStreamRegistry';
import { maybeDeletedText } from './maybeDeletedText';
import { streamFetchPages } from './streamFetchPages';
import { toFetchError } from './toFetchError';

/** Starts to send the items that a tab asks for, and comes back at once. */
export function handleFetchDataRequest(
  send: SendFunction,
  store: TableFinder,
  registry: FetchStreamRegistry,
): Listener<'FETCH_DATA_REQUEST'> {
  const serve = serveTable('FETCH_DATA_REQUEST', store, {
    accepts: {
      key: 'text',
      requestKey: 'text',
      streamId: 'text?',
      operationType: 'text?',
      params: 'record?',
      sql: 'text?',
      sqlNextToken: 'text?',
      isPaginatedData: 'boolean?',
      isConsistent: 'boolean?',
      disableStream: 'boolean?',
      // What is no limit gives way to the backend's own.
      streamSize: 'any',
      maxStreamPages: 'any',
      maxScannedItems: 'any',
      maxStreamDurationMs: 'any',
    },
    notLoaded: maybeDeletedText,
    echo: request => ({ ...request, path: request.tablePath, streamId: streamIdOf(request) }),
    running: registry,
    run: async (table, request, signal) => {
      await streamFetchPages({ request, table, signal }, send);
      return {};
    },
    fail: (failure, { tablePath }) => ({ error: toFetchError(failure, tablePath) }),
  });
  return (event, request) => {
    void serve(event, request).then(end => {
      if ('error' in end) send('FETCH_DATA_ERROR', end);
    });
  };
}

/** The page goes on later with a new request that starts where its last page ended. */
export function handlePauseStreamRequest(registry: FetchStreamRegistry): Listener<'PAUSE_STREAM_REQUEST'> {
  return (_event, streamId) => registry.removeStream(streamId);
}

function streamIdOf({ disableStream, streamId }: { disableStream?: unknown; streamId?: string | undefined }): string {
  return disableStream ? SINGLE_PAGE_ID : (streamId ?? randomBytes(32).toString('hex'));
}
