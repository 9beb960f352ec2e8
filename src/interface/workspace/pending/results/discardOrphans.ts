import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { ItemsByKey } from '../../../state/tabs';
import type { PendingContext } from '../PendingServices';
import { changedKeys } from '../queuedWrites';
import { rowActions, unmarkRows } from '../rowMarks';

/** A change of an item that is gone could never be saved, and has no row in which to discard it. */
export function discardOrphans({ queue, tabs }: PendingContext, results: readonly ItemOperationResult[]): void {
  const removed = results.flatMap(({ operationType, params }) => (operationType === 'DELETE' ? [params.Key] : []));
  const [first] = results;
  if (!first || !removed[0]) return;
  const { tablePath } = first;
  const isRemoved = new ItemsByKey(
    Object.keys(removed[0]),
    removed.map(key => [key, true]),
  );
  const orphans = queue
    .getState()
    .enqueued.filter(write => write.tablePath === tablePath && !write.isLoading)
    .filter(write => changedKeys(write).some(key => isRemoved.get(key)));
  if (orphans.length === 0) return;
  queue.dispatch({ type: 'DISCARD_MANY', ids: orphans.map(({ id }) => id) });
  for (const { key: tabKey } of tabs.getState().tabs.filter(tab => tab.tablePath === tablePath)) {
    for (const action of rowActions({ tablePath, tabKey }, ...orphans.map(unmarkRows))) tabs.dispatch(action);
  }
}
