import type { ItemOperation } from '../../../../shared/protocol/tables';
import { attributeValuesEqual, type Item, keyOfItem, ownMember, valuesEqual } from '../../../../shared/values';
import type { NewWrite } from '../../../state/operations';
import { type AttributeChange, diffAttributes } from '../../updates/diffAttributes';
import { pendingImageOf } from '../pendingImageOf';
import { EditedTable } from './EditedTable';
import { ANY_VALUE, comparedAttributes, type ExpectedAttribute } from './guards';
import { isOtherItem } from './isOtherItem';
import { transferChanges, withAttributesOf } from './transferChanges';
import type { Origin, PendingState } from './WritePlan';
import { insertItem, moveItem, updateItem, type WriteForm } from './writeForms';

export interface Rebase {
  /** A change that waits, of an item that has changed in the table since. */
  write: ItemOperation;
  /** The item as the table holds it now; absent when it is gone. */
  stored: Item | undefined;
  /** Whose values count where both have changed an attribute. Without it, the save asks. */
  winner?: 'mine' | 'theirs' | undefined;
  /** The item as the user has found it, who has changed it since. */
  found?: Item | undefined;
  /** The attributes that the user was asked about, and may have typed anew since. */
  asked?: readonly string[] | undefined;
}

export interface RebasePlan {
  /** Takes the place of the change; absent when there is nothing left to save, and for an item that is gone. */
  write?: NewWrite | undefined;
  /** The item that the write was made from; absent for one that comes back. */
  origin?: Origin | undefined;
  /** The names of the attributes that both have changed, and nobody has decided about. Whoever deletes changes all. */
  conflicts: string[];
}

/** Decides how changes of one table move onto their items as these are now, which may have other keys. */
export function planRebases(state: PendingState, rebases: readonly Rebase[]): RebasePlan[] {
  const table = new EditedTable(state);
  return rebases.map(rebase => planRebase(table, rebase));
}

function planRebase(table: EditedTable, rebase: Rebase): RebasePlan {
  const { write, stored, winner, asked = [] } = rebase;
  if (!stored) return planReturn(table, { write, winner });
  const { item: from = stored, whole, unseen, unsteady = [] } = table.state.origins.get(write.id) ?? {};
  const known = whole ?? from;
  const isOther = write.operationType !== 'DELETE' && isOtherItem(table, known, rebase.found ?? stored);
  if (isOther && winner !== 'mine') {
    const changes = diffAttributes(from, pendingImageOf(write, from)).filter(change => !asked.includes(nameOf(change)));
    const open = changes.filter(({ attribute, after }) => !attributeValuesEqual(ownMember(stored, attribute), after));
    // What the user has typed since waits on for the item that it was meant for.
    if (winner && open.length > 0) return planRebase(table, { ...rebase, stored: known });
    return { conflicts: open.map(nameOf) };
  }
  const { item, conflicts: changed } = transferChanges({ from, to: pendingImageOf(write, from), onto: stored });
  // Only the user's own undo gives an item another key.
  const differing = changed.filter(name => !table.keyNames.includes(name));
  // Others may have changed more since the user was asked.
  const decided = winner ? differing.filter(name => asked.includes(name)) : [];
  const conflicts = differing.filter(name => !decided.includes(name));
  const image = winner === 'theirs' ? withAttributesOf(stored, item, asked) : item;
  // Where nobody has decided, the write still expects what the user saw, so that the save asks.
  const seen = withAttributesOf(from, stored, conflicts);
  // What was not loaded may have been there before.
  const news = diffAttributes(known, stored).filter(({ type }) => type !== 'added');
  const changing = isOther ? [] : [...unsteady, ...news.map(nameOf)];
  const form = formOf(table, write, { seen, image, decided, unsteady: changing });
  return {
    write: writeAgain(write, form),
    origin: {
      item: seen,
      whole: stored,
      unseen: unseen?.filter(name => !asked.includes(name)),
      ...(!winner && { unsteady: changing }),
    },
    conflicts,
  };
}

const nameOf = ({ attribute }: AttributeChange) => attribute;

/** Brings a deleted item back with the change, when the user wants it and all of it is known. */
function planReturn(table: EditedTable, { write, winner }: Omit<Rebase, 'stored'>): RebasePlan {
  const { item: from = {}, whole } = table.state.origins.get(write.id) ?? {};
  const to = pendingImageOf(write, from);
  if (winner === 'theirs') return { conflicts: [] };
  if (!winner || !whole) return { conflicts: diffAttributes(from, to).map(nameOf) };
  return {
    write: writeAgain(write, insertItem(table, transferChanges({ from, to, onto: whole }).item)),
    conflicts: [],
  };
}

function writeAgain(
  { id, tablePath, place, source, madeAmong, replaces }: ItemOperation,
  form: WriteForm | undefined,
): NewWrite | undefined {
  return form && { tablePath, id, ...form, options: { place, source, madeAmong, replaces, ...form.options } };
}

interface Form {
  /** The item that the write expects. */
  seen: Item;
  image: Item;
  /** The names of attributes about which the user has decided. */
  decided: readonly string[];
  /** The names of attributes that others change. What stays the same tells the item from another one. */
  unsteady: readonly string[];
}

function formOf(
  table: EditedTable,
  write: ItemOperation,
  { seen, image, decided, unsteady }: Form,
): WriteForm | undefined {
  const { keyNames } = table;
  if (write.operationType === 'DELETE') return { operationType: 'DELETE', params: keyOfItem(seen, keyNames) };
  if (keyNames.some(name => !valuesEqual(seen[name], image[name]))) return moveItem(table, seen, image);
  const expected = comparedAttributes(seen, image, keyNames).flatMap((attribute): ExpectedAttribute[] => {
    const [name] = attribute;
    const [before, after] = [ownMember(seen, name), ownMember(image, name)];
    // What others change all the time could otherwise never be saved. Whatever is lost by it is told afterwards.
    if (unsteady.includes(name) && attributeValuesEqual(before, after)) return [];
    if (!decided.includes(name)) return [attribute];
    // A value that they remove is not lost by the save, so nothing would be told.
    return before === undefined || after === undefined ? [] : [[name, ANY_VALUE]];
  });
  return updateItem(table, seen, image, expected);
}
