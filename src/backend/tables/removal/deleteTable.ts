import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { failureCauseOf } from '../../../shared/text/failureKind';
import type { TableListCache } from '../../connections/regions/TableListCache';
import { forgetTable } from '../../connections/store/forgetTable';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { toDataRequestError } from '../dataRequestError';
import { runningSaves } from '../items/itemOperationHandlers';
import type { Cancellation } from '../requests/serveRequest';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { withLostChange } from '../toControlPlaneError';

/** Deletes a table and forgets it, so that neither the sidebar nor the next start shows it. */
export function handleDeleteTableRequest(
  send: SendFunction,
  store: TableFinder & Pick<ProfileStore, 'profiles'>,
  { cache, running }: { cache?: TableListCache; running?: Cancellation<unknown> } = {},
): Listener<'DELETE_TABLE_REQUEST'> {
  const serve = serveTable('DELETE_TABLE_REQUEST', store, {
    accepts: { requestId: 'text' },
    echo: ({ tablePath, requestId }) => ({ path: tablePath, tablePath, requestId }),
    running,
    run: async (table, { tablePath }, signal) => {
      // The page lets go of what still waits for the table, so it must know by then what was saved.
      await runningSaves.untilSaved(tablePath, signal);
      signal.throwIfAborted();
      const data = await table.deleteTable();
      forgetTable(store.profiles, tablePath, cache);
      return { data };
    },
    fail: (failure, { tablePath }) => {
      // Somebody else has deleted it.
      if (failureCauseOf(failure) === 'missing') forgetTable(store.profiles, tablePath, cache);
      return { error: withLostChange(toDataRequestError(failure), failure) };
    },
  });
  return async (event, request) => send('DELETE_TABLE_RESULT', await serve(event, request));
}
