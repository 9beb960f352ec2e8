import type { ItemOperation } from '../../../../shared/protocol/tables';
import { applyUpdateExpression } from '../../../../shared/updates';
import type { Item } from '../../../../shared/values';
import { plainItemOf } from '../../paths/plainItemOf';
import type { EditedTable } from './EditedTable';
import { transferChanges } from './transferChanges';
import { refuse } from './WritePlan';

/** An item that the user edits. */
export interface EditedItem {
  /** The item as the table holds it, as far as is known; absent when the item is new. */
  stored?: Item | undefined;
  /** Whether nothing of the stored item is unknown, so that it may be replaced as a whole. */
  isComplete: boolean;
  /** What the user sees: the stored item with the changes that wait to be saved. Absent when there is nothing yet. */
  shown?: Item | undefined;
  /** The stored item has a row in the tab. */
  isListed: boolean;
  /** The queued write that the edit takes the place of. */
  previous?: ItemOperation | undefined;
}

/** Finds out what an edit is about from the item that it started from, a row or a copy of one. */
export function findEditedItem(table: EditedTable, unedited: Item | undefined): EditedItem {
  if (!unedited || !table.hasCompleteKey(unedited)) return { isComplete: true, isListed: false };
  table.requireEditableRows();
  const previous = table.writeOf(unedited);
  if (previous && previous.operationType !== 'DELETE') return { previous, ...pendingItem(table, previous) };
  const fetched = table.fetchedItem(unedited);
  const stored = fetched ?? plainItemOf(unedited);
  const isListed = fetched !== undefined;
  return { previous, stored, shown: stored, isComplete: isListed && table.source.complete, isListed };
}

function pendingItem(table: EditedTable, write: ItemOperation): Omit<EditedItem, 'previous'> {
  const origin = table.state.origins.get(write.id);
  const pending = pendingImageOf(write, origin);
  if (!origin) return { isComplete: true, shown: pending, isListed: false };

  const fetched = table.fetchedItem(origin);
  const isListed = fetched !== undefined;
  const isWhollyFetched = isListed && table.source.complete;
  const stored = isWhollyFetched ? fetched : { ...origin, ...fetched };
  // The row may have been fetched anew since it was edited.
  const { item: shown, conflicts } = transferChanges({ from: origin, to: pending, onto: stored });
  if (conflicts.length > 0) {
    throw refuse(`${namesText(conflicts)} changed in the table since you edited this item. Discard your change first.`);
  }
  return { stored, shown, isComplete: isWhollyFetched || write.operationType !== 'UPDATE', isListed };
}

/** What the item will be once the write is saved. */
export function pendingImageOf(write: ItemOperation, stored: Item = {}): Item {
  switch (write.operationType) {
    case 'PUT':
      return write.params.Item;
    case 'UPDATE':
      return applyUpdateExpression({ ...stored, ...write.params.Key }, write.params);
    case 'DELETE':
      return stored;
    default:
      return write.params.TransactItems.find(({ Put }) => Put)?.Put?.Item ?? stored;
  }
}

export function namesText(names: readonly string[]): string {
  return names.map(name => `"${name}"`).join(', ');
}
