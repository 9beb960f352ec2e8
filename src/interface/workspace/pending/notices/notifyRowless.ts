/*
 * Warns of queued changes for which the tab has no loaded row under any of their keys. The check
 * runs before the notice is shown, and again inside it with the latest queue and tab, so the
 * notice goes once no such change is left.
 */
import type { ItemOperation } from '../../../../shared/protocol/tables';
import { countOf } from '../../../../shared/text/countOf';
import { findLoadedItems, type TabRecord } from '../../../state/tabs';
import { rowSourceOf, rowsIdentity } from '../../rowSource';
import type { PendingServices } from '../PendingServices';
import { addedItemOf, changedKeys } from '../queuedWrites';
import { isWholeTable } from '../stored/doubtsOfPage';
import { keyText } from './comparisonOf';
import { notifyOpen } from './notifyOpen';

/** Names the items whose changes wait without a row to show them: somebody may have deleted the items. */
export function notifyRowless({ queue }: Pick<PendingServices, 'queue'>, tab: TabRecord): void {
  const { tablePath, isDataLoading, isStreaming } = tab;
  // While rows are still arriving, a missing one proves nothing yet.
  if (isDataLoading || isStreaming || rowlessWrites(queue.getState().enqueued, tab).length === 0) return;
  notifyOpen({
    id: `rowless ${tablePath}`,
    tablePath,
    kind: 'warning',
    // With no tab left for the table, nothing counts as open and the notice goes.
    openOf: ({ enqueued }, latest) => (latest ? rowlessWrites(enqueued, latest) : []),
    textOf: ([first, ...others]) =>
      others.length === 0
        ? `Your unsaved change of item ${keyText(first!)} has no row here any more: the item was deleted, or is not loaded. Save to settle it.`
        : `Your unsaved changes of item ${keyText(first!)} and ${countOf(others.length, 'other item')} have no rows here any more: these items were deleted, or are not loaded. Save to settle them.`,
  });
}

function rowlessWrites(enqueued: readonly ItemOperation[], tab: TabRecord): ItemOperation[] {
  if (!rowSourceOf(tab).editable) return [];
  const identity = rowsIdentity(tab);
  // In a whole table each item should have a row. Otherwise only changes made among the same rows
  // count, as other rows may simply not include the item.
  const isExpected = isWholeTable(tab) ? () => true : ({ madeAmong }: ItemOperation) => madeAmong === identity;
  // A failed save has told it already.
  const isOpen = ({ isLoading, error, undoOf }: ItemOperation) => !isLoading && !error && !undoOf;
  const changes = enqueued.filter(
    write => write.tablePath === tab.tablePath && isOpen(write) && isExpected(write) && !addedItemOf(write),
  );
  if (changes.length === 0) return [];
  const rows = findLoadedItems(tab, changes.flatMap(changedKeys));
  // One row under any of its keys is enough to leave a write out.
  return changes.filter(write => !changedKeys(write).some(key => rows.get(key)));
}
