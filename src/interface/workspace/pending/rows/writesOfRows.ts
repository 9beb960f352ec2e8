import type { ItemOperation } from '../../../../shared/protocol/tables';
import { findLoadedItem, type TabRecord } from '../../../state/tabs';
import { asksForAllItems, type RowOrigin, rowSourceOf, rowsIdentity } from '../../rowSource';

type TabOfRows = RowOrigin & Pick<TabRecord, 'key' | 'data'>;

const NO_WRITES: readonly ItemOperation[] = [];

/**
 * The writes that show on the rows of a tab. Rows of another table may share a key without being the same item, and a tab
 * that has asked for some items gets no new ones that were added among other rows.
 */
export function writesOfRows(tab: TabOfRows, enqueued: readonly ItemOperation[]): readonly ItemOperation[] {
  const waiting = enqueued.filter(write => write.tablePath === tab.tablePath && !write.undoOf);
  if (waiting.length === 0 || !rowSourceOf(tab).editable) return NO_WRITES;
  if (asksForAllItems(tab)) return waiting;
  const identity = rowsIdentity(tab);
  return waiting.filter(({ isInsert, madeAmong, keyChange }) => {
    if (isInsert) return madeAmong === identity;
    return !keyChange || findLoadedItem(tab, keyChange.oldKey) !== undefined;
  });
}
