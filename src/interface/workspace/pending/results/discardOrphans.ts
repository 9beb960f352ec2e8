import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { countOf } from '../../../../shared/text/countOf';
import { keyOfItem } from '../../../../shared/values';
import { notifyWarning } from '../../../state/Notifications';
import { ItemsByKey } from '../../../state/tabs';
import { formatKeyText } from '../../history/entryTexts';
import { keyNamesOf } from '../keyNamesOf';
import type { PendingContext } from '../PendingServices';
import { changedKeys } from '../queuedWrites';

/** A change of an item that is gone could never be saved, and has no row in which to discard it. */
export function discardOrphans(context: PendingContext, results: readonly ItemOperationResult[]): void {
  const removed = results.flatMap(({ operationType, params, keyChange }) => {
    // An item that gets its former key back takes the place of whatever stood there.
    if (keyChange) return [keyChange.newKey];
    return operationType === 'DELETE' ? [params.Key] : [];
  });
  const [first] = results;
  if (!first || removed.length === 0) return;
  const { queue } = context;
  const keyNames = keyNamesOf(context, first);
  const isRemoved = ItemsByKey.of(keyNames, removed);
  const orphans = queue
    .getState()
    .enqueued.filter(write => write.tablePath === first.tablePath && !write.isLoading)
    .filter(write => changedKeys(write).some(key => isRemoved.get(key)));
  const [orphan, ...others] = orphans;
  if (!orphan) return;
  const [item = {}] = changedKeys(orphan);
  const more = others.length > 0 ? ` and ${countOf(others.length, 'other item')}` : '';
  notifyWarning(
    `The undo removed item ${formatKeyText(keyOfItem(item, keyNames))}${more}. What you had not saved there is gone, too.`,
  );
  queue.dispatch({ type: 'DISCARD_MANY', ids: orphans.map(({ id }) => id) });
}
