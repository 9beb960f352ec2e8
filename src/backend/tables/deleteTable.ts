/*
 * Deletes the table that the store has under a path and answers with DELETE_TABLE_RESULT, which
 * holds either the data or the error. The cached list is brought up to date before the answer goes
 * out, so a page that reacts to it does not race with that step. The requestId goes back with each
 * result, so the page can match it to its request.
 */
import type { Listener, SendFunction } from '../../shared/protocol/messaging';
import { profileKeyOf } from '../connections/regions/profileKey';
import { type TableListCache, tableListCache } from '../connections/regions/TableListCache';
import type { ProfileStore } from '../connections/store/ProfileStore';
import { logger } from '../logging/logger';
import { TABLE_NOT_LOADED, toDataRequestError } from './dataRequestError';

type Profiles = Pick<ProfileStore, 'profiles' | 'getTableByPath'>;

/** Deletes a table and forgets it, so that neither the sidebar nor the next start shows it. */
export function handleDeleteTableRequest(
  send: SendFunction,
  store: Profiles,
  cache: TableListCache = tableListCache,
): Listener<'DELETE_TABLE_REQUEST'> {
  return async (_event, { tablePath, requestId }) => {
    logger.info('DELETE_TABLE_REQUEST', tablePath, requestId);
    const table = store.getTableByPath(tablePath);
    // Without a table object there is nothing to send the deletion through, so the request ends
    // before AWS is asked.
    if (!table) {
      send('DELETE_TABLE_RESULT', { requestId, tablePath, error: TABLE_NOT_LOADED });
      return;
    }
    const result = { path: tablePath, tablePath, requestId };
    try {
      const data = await table.deleteTable();
      await forgetTable(tablePath, store, cache);
      send('DELETE_TABLE_RESULT', { ...result, data });
    } catch (failure) {
      const error = toDataRequestError(failure);
      // When DynamoDB no longer has the table, the cached list must not keep it either. The page
      // still gets the error.
      if (error.code === 'ResourceNotFoundException') await forgetTable(tablePath, store, cache);
      logger.error('Failed to delete table', tablePath, error);
      send('DELETE_TABLE_RESULT', { ...result, error });
    }
  };
}

async function forgetTable(tablePath: string, store: Profiles, cache: TableListCache): Promise<void> {
  // A path such as "local#eu-west-1#Orders" gives the profile, the region and the table name, in
  // this order.
  const [profileName = '', regionName = '', tableName = ''] = tablePath.split('#');
  const profile = store.profiles.get(profileName);
  const region = profile?.regions.find(({ name }) => name === regionName);
  if (!profile || !region) return;
  region.tables = region.tables.filter(table => table.tableName !== tableName);
  await cache.evictTable(profileKeyOf(profile), regionName, tableName);
}
