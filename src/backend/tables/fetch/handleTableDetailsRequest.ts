import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { notifyTableMissing } from '../../connections/credentials/refresh/notifyTableMissing';
import { runWithCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { logger } from '../../logging/logger';
import { reportMissingTable } from './reportMissingTable';
import { toFetchError } from './toFetchError';

/** Describes the table of a tab. */
export function handleTableDetailsRequest(
  send: SendFunction,
  store: Pick<ProfileStore, 'getTableByPath' | 'reportTableMissing'>,
): Listener<'TABLE_DETAILS_REQUEST'> {
  return async (_event, { tablePath: path, key }) => {
    logger.info('TABLE_DETAILS_REQUEST', path, key);
    const table = store.getTableByPath(path);
    if (!table) {
      send('TABLE_DETAILS_RESULT', { path, key, error: reportMissingTable(store, path) });
      return;
    }
    try {
      const details = await runWithCredentialRefresh(table, () => table.describeTable());
      send('TABLE_DETAILS_RESULT', { path, key, ...details });
    } catch (failure) {
      const error = toFetchError(failure, table, path);
      logger.error('TABLE_DETAILS_REQUEST', path, error);
      notifyTableMissing(failure, path);
      send('TABLE_DETAILS_RESULT', { path, key, error });
    }
  };
}
