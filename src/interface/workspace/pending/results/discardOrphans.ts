import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { formatCount } from '../../../../shared/text/countOf';
import { notifyWarning } from '../../../state/Notifications';
import { ItemsByKey } from '../../../state/tabs';
import type { PendingContext } from '../PendingServices';
import { changedKeys } from '../queuedWrites';

/** A change of an item that is gone could never be saved, and has no row in which to discard it. */
export function discardOrphans({ queue }: PendingContext, results: readonly ItemOperationResult[]): void {
  const removed = results.flatMap(({ operationType, params, keyChange }) => {
    // An item that gets its former key back takes the place of whatever stood there.
    if (keyChange) return [keyChange.newKey];
    return operationType === 'DELETE' ? [params.Key] : [];
  });
  const [first] = results;
  if (!first || !removed[0]) return;
  const isRemoved = new ItemsByKey(
    Object.keys(removed[0]),
    removed.map(key => [key, true]),
  );
  const orphans = queue
    .getState()
    .enqueued.filter(write => write.tablePath === first.tablePath && !write.isLoading)
    .filter(write => changedKeys(write).some(key => isRemoved.get(key)));
  if (orphans.length === 0) return;
  notifyWarning(
    orphans.length === 1
      ? 'The undo removed an item with an unsaved change, which is gone with it.'
      : `The undo removed items with ${formatCount(orphans.length)} unsaved changes, which are gone with them.`,
  );
  queue.dispatch({ type: 'DISCARD_MANY', ids: orphans.map(({ id }) => id) });
}
