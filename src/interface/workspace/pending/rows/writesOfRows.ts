import type { ItemOperation } from '../../../../shared/protocol/tables';
import { findLoadedItem, type TabRecord } from '../../../state/tabs';
import { asksForAllItems, type RowOrigin, rowSourceOf } from '../../rowSource';

type TabOfRows = RowOrigin & Pick<TabRecord, 'key' | 'data'>;

const NO_WRITES: readonly ItemOperation[] = [];

/**
 * The writes that show on the rows of a tab. Rows of another table may share a key without being the same item, and a tab
 * that asked for some items does not get the new ones of other tabs.
 */
export function writesOfRows(tab: TabOfRows, enqueued: readonly ItemOperation[]): readonly ItemOperation[] {
  const waiting = enqueued.filter(write => write.tablePath === tab.tablePath && !write.undoOf);
  if (waiting.length === 0 || !rowSourceOf(tab).editable) return NO_WRITES;
  return asksForAllItems(tab)
    ? waiting
    : waiting.filter(write => !isAddedElsewhere(write, tab) || isMovedRow(write, tab));
}

/** Whether the write brings an item, or a key, that another tab has asked for. */
export function isAddedElsewhere({ isInsert, keyChange, tabKey }: ItemOperation, { key }: Pick<TabRecord, 'key'>) {
  return Boolean(isInsert || keyChange) && tabKey !== key;
}

function isMovedRow({ keyChange }: ItemOperation, tab: TabOfRows): boolean {
  return keyChange !== undefined && findLoadedItem(tab, keyChange.oldKey) !== undefined;
}
