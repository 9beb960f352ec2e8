import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { TableListCache } from '../../connections/regions/TableListCache';
import { forgetTable } from '../../connections/store/forgetTable';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { logger } from '../../logging/logger';
import { TABLE_NOT_LOADED, toDataRequestError } from '../dataRequestError';

/** Deletes a table and forgets it, so that neither the sidebar nor the next start shows it. */
export function handleDeleteTableRequest(
  send: SendFunction,
  store: Pick<ProfileStore, 'profiles' | 'getTableByPath'>,
  cache?: TableListCache,
): Listener<'DELETE_TABLE_REQUEST'> {
  return async (_event, { tablePath, requestId }) => {
    logger.info('DELETE_TABLE_REQUEST', tablePath, requestId);
    const table = store.getTableByPath(tablePath);
    if (!table) {
      send('DELETE_TABLE_RESULT', { requestId, tablePath, error: TABLE_NOT_LOADED });
      return;
    }
    const result = { path: tablePath, tablePath, requestId };
    try {
      const data = await table.deleteTable();
      forgetTable(store.profiles, tablePath, cache);
      send('DELETE_TABLE_RESULT', { ...result, data });
    } catch (failure) {
      const error = toDataRequestError(failure);
      if (error.code === 'ResourceNotFoundException') forgetTable(store.profiles, tablePath, cache);
      logger.error('Failed to delete table', tablePath, error);
      send('DELETE_TABLE_RESULT', { ...result, error });
    }
  };
}
