import { randomBytes } from 'node:crypto';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { logger } from '../../logging/logger';
import type { FetchStreamRegistry } from './FetchStreamRegistry';
import { reportMissingTable } from './reportMissingTable';
import { streamFetchPages } from './streamFetchPages';

/** Starts to send the items that a tab asks for, and comes back at once. */
export function handleFetchDataRequest(
  send: SendFunction,
  store: Pick<ProfileStore, 'getTableByPath' | 'reportTableMissing'>,
  registry: FetchStreamRegistry,
): Listener<'FETCH_DATA_REQUEST'> {
  return (_event, request) => {
    const { tablePath: path, operationType, disableStream } = request;
    const table = store.getTableByPath(path);
    if (!table) {
      send('FETCH_DATA_ERROR', { ...request, path, error: reportMissingTable(store, path) });
      return;
    }
    logger.info('FETCH_DATA_REQUEST', path, operationType, { needsRefresh: table.credentials?.needsRefresh() });
    const streamId = disableStream ? '-1' : (request.streamId ?? randomBytes(32).toString('hex'));
    const signal = disableStream ? new AbortController().signal : registry.addStream(streamId);
    void streamFetchPages({ request, table, streamId, signal }, send).then(() => {
      registry.completeStream(streamId, signal);
    });
  };
}

/** The page goes on later with a new request that starts where its last page ended. */
export function handlePauseStreamRequest(registry: FetchStreamRegistry): Listener<'PAUSE_STREAM_REQUEST'> {
  return (_event, streamId) => registry.removeStream(streamId);
}
