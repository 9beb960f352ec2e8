import type { ItemOperation } from '../../../../shared/protocol/tables';
import { type Item, valuesEqual } from '../../../../shared/values';
import { diffAttributes } from '../../updates/diffAttributes';
import { pendingImageOf } from '../pendingImageOf';
import { addedItemOf } from '../queuedWrites';
import type { EditedTable } from './EditedTable';
import { transferChanges } from './transferChanges';
import { type Origin, refuse } from './WritePlan';

/** An item that the user edits. */
export interface EditedItem {
  /** The item as the table holds it, as far as is known; absent when the item is new. */
  stored?: Item | undefined;
  /** Whether nothing of the stored item is unknown. */
  isWhole: boolean;
  /** Whether the tab has loaded all of it, too, so that it may get another key. */
  isComplete: boolean;
  /** What the user sees: the stored item with the changes that wait to be saved. Absent when there is nothing yet. */
  shown?: Item | undefined;
  /** The queued write that the edit takes the place of. */
  previous?: ItemOperation | undefined;
}

/** Finds out what an edit is about from the item that it started from, and from the row, when the user edited one. */
export function findEditedItem(table: EditedTable, known: Origin | undefined, row = known?.item): EditedItem {
  if (!known || !table.hasCompleteKey(known.item)) return { isComplete: true, isWhole: true };
  table.requireEditableRows();
  const previous = writeOfRow(table, known.item, row);
  if (previous && previous.operationType !== 'DELETE') return { previous, ...pendingItem(table, previous, known) };
  const found = storedItem(table, known.isWhole ? known : { ...known, item: table.knownPartOf(known.item) });
  return { previous, ...found, shown: found.stored };
}

/** The item as the table holds it: what the tab has not loaded is still as it was known before. */
function storedItem(table: EditedTable, { item, isWhole }: Origin) {
  const fetched = table.fetchedItem(item);
  if (fetched && table.source.complete) return { stored: fetched, isComplete: true, isWhole: true };
  return { stored: { ...item, ...fetched }, isComplete: false, isWhole };
}

/** The queued write that a row, or a copy of it, is part of. */
export function writeOfRow(table: EditedTable, item: Item, row = item): ItemOperation | undefined {
  const write = table.writeOf(item);
  const stored = write && isNewItem(table, write, item) && table.fetchedItem(item);
  if (stored && row !== addedItemOf(write)) {
    // The new item has the key of a stored one. Only the new one looks like this write, unless it is a copy.
    const added = pendingImageOf(write);
    const isOther = diffAttributes(item, added).length > 0 || diffAttributes(stored, added).length === 0;
    if (isOther) throw refuse('A new item with this key waits to be saved. Discard it first.');
  }
  return write;
}

function isNewItem({ keyNames }: EditedTable, { isInsert, keyChange }: ItemOperation, row: Item): boolean {
  return Boolean(isInsert || (keyChange && keyNames.every(name => valuesEqual(keyChange.newKey[name], row[name]))));
}

function pendingItem(table: EditedTable, write: ItemOperation, known: Origin): Omit<EditedItem, 'previous'> {
  const first = table.state.origins.get(write.id);
  if (!first) return { isComplete: true, isWhole: true, shown: pendingImageOf(write) };

  const isMoreKnown = known.isWhole && !first.isWhole;
  const origin = isMoreKnown ? { item: { ...known.item, ...first.item }, isWhole: true } : first;
  const { item: from } = origin;
  const { stored, isComplete, isWhole } = storedItem(table, origin);
  // The item may have been fetched anew since it was edited.
  const { item: shown, conflicts } = transferChanges({ from, to: pendingImageOf(write, from), onto: stored });
  if (conflicts.length > 0) {
    throw refuse(
      `${namesText(conflicts)} changed in the table since you edited this item. Save or discard your change first.`,
    );
  }
  return { stored, shown, isComplete: isComplete || write.keyChange !== undefined, isWhole };
}

export function namesText(names: readonly string[]): string {
  return names.map(name => `"${name}"`).join(', ');
}
