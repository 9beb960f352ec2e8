import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import type { NewWrite } from '../../../state/operations';
import { diffAttributes } from '../../updates/diffAttributes';
import { pendingImageOf } from '../pendingImageOf';
import { EditedTable } from './EditedTable';
import { changedAttributes } from './guards';
import { transferChanges, withAttributesOf } from './transferChanges';
import type { PendingState } from './WritePlan';
import { insertItem, moveItem, updateItem, type WriteForm } from './writeForms';

export interface Rebase {
  /** A change that waits, of an item that has changed in the table since. */
  write: ItemOperation;
  /** The item as the table holds it now; absent when it is gone. */
  stored: Item | undefined;
  /** Whose values count where both have changed an attribute. Without it, such a change is left as it is. */
  winner?: 'mine' | 'theirs' | undefined;
}

export interface RebasePlan {
  /** Takes the place of the change; absent when the table holds already what the user wants, or in a conflict. */
  write?: NewWrite | undefined;
  /** The names of the attributes that both have changed, and nobody has decided about. Whoever deletes changes all. */
  conflicts: string[];
}

/** Decides how changes of one table move onto their items as these are now. */
export function planRebases(state: PendingState, rebases: readonly Rebase[]): RebasePlan[] {
  const table = new EditedTable(state);
  return rebases.map(rebase => planRebase(table, rebase));
}

function planRebase(table: EditedTable, { write, stored, winner }: Rebase): RebasePlan {
  const { id, tablePath, source } = write;
  if (!stored) return planReturn(table, { write, winner });
  const from = table.state.origins.get(id)?.item ?? stored;
  const { item, conflicts } = transferChanges({ from, to: pendingImageOf(write, from), onto: stored });
  if (conflicts.length > 0 && !winner) return { conflicts };

  const image = winner === 'theirs' ? withAttributesOf(stored, item, conflicts) : item;
  const form = formOf(table, write, stored, image);
  return { write: form && { tablePath, id, ...form, options: { source, ...form.options } }, conflicts: [] };
}

/** Brings a deleted item back with the change, when the user wants it. */
function planReturn(table: EditedTable, { write, winner }: Omit<Rebase, 'stored'>): RebasePlan {
  const { id, tablePath, source } = write;
  const { item: from = {}, whole: onto = from } = table.state.origins.get(id) ?? {};
  const to = pendingImageOf(write, from);
  if (!winner) return { conflicts: diffAttributes(from, to).map(({ attribute }) => attribute) };
  if (winner === 'theirs') return { conflicts: [] };
  const form = insertItem(table, transferChanges({ from, to, onto }).item);
  return { write: { tablePath, id, ...form, options: { source, ...form.options } }, conflicts: [] };
}

function formOf(table: EditedTable, { keyChange }: ItemOperation, stored: Item, image: Item): WriteForm | undefined {
  if (keyChange) return moveItem(table, stored, image);
  // An item that others change all the time could otherwise never be saved.
  return updateItem(table, stored, image, changedAttributes(stored, image, table.keyNames));
}
