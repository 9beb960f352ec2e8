import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { type ItemAction, ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { rowSourceOf } from '../../rowSource';
import { changedKeys } from '../queuedWrites';
import { changedRow, deletedRow, newRow, type RowChanges, rowActions } from '../rowMarks';
import { pendingImageOf } from './findEditedItem';

/** Rows that have just come into a tab. */
export interface NewPage {
  rows: readonly Item[];
  /** They took the place of all rows before them. */
  isNewResult: boolean;
}

/** Finds the rows that came with the latest change of a tab, if any did. */
export function newPageOf(before: TabRecord | undefined, { data, rowsRequest, stats }: TabRecord): NewPage | undefined {
  if (!data?.Items || !stats) return undefined;
  if (rowsRequest !== before?.rowsRequest) return { rows: data.Items.slice(), isNewResult: true };
  const addedItems = stats.items - (before?.stats?.items ?? 0);
  return addedItems > 0 ? { rows: data.Items.slice(-addedItems), isNewResult: false } : undefined;
}

/** Puts the marks of waiting writes on the rows that a page brings. */
export function marksOfPage(tab: TabRecord, enqueued: readonly ItemOperation[], page: NewPage): ItemAction[] {
  const waiting = enqueued.filter(write => write.tablePath === tab.tablePath && !write.undoOf);
  if (waiting.length === 0 || !rowSourceOf(tab).editable) return [];
  const writes = new ItemsByKey(
    keyAttributeNames(tab.schema),
    waiting.flatMap(write => changedKeys(write).map(key => [key, write] as const)),
  );
  const marked = page.rows.flatMap(row => {
    const write = writes.get(row);
    return write ? markRow(write, row) : [];
  });
  const added = waiting
    .filter(({ isInsert, keyChange }) => page.isNewResult && (isInsert || keyChange))
    .map(write => newRow(write.id, pendingImageOf(write)));
  return rowActions({ tablePath: tab.tablePath, tabKey: tab.key }, ...marked, ...added);
}

function markRow(write: ItemOperation, row: Item): Partial<RowChanges> {
  const isDeleted = write.operationType === 'DELETE' || write.keyChange;
  if (isDeleted) return deletedRow(write.id, row);
  // The change may have had a row of its own as long as the item had none.
  return { removed: [write.id], ...changedRow(write.id, row, pendingImageOf(write, row)) };
}
