import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { openTable } from '../items/requireSameTable';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { maybeDeletedText } from './maybeDeletedText';
import { toFetchError } from './toFetchError';

/** Describes the table of a tab. */
export function handleTableDetailsRequest(send: SendFunction, store: TableFinder): Listener<'TABLE_DETAILS_REQUEST'> {
  const serve = serveTable('TABLE_DETAILS_REQUEST', store, {
    accepts: { key: 'text' },
    notLoaded: maybeDeletedText,
    echo: ({ tablePath, key }) => ({ path: tablePath, key }),
    run: openTable,
    // Saves look up this very table's place, and new keys may belong to another account.
    isRepeatable: true,
    fail: (failure, { tablePath }) => ({ error: toFetchError(failure, tablePath) }),
  });
  return async (event, request) => send('TABLE_DETAILS_RESULT', await serve(event, request));
}
