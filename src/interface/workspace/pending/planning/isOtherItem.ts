import { attributeValuesEqual, type Item, ownMember } from '../../../../shared/values';
import type { EditedTable } from './EditedTable';

/** Fewer may be the work of somebody who corrects the item. */
const MOST_CORRECTED = 2;

/**
 * Whether another item may stand where this one was: half of what was known of it is different now, or all of that stands
 * in another place, to which somebody may have moved it. Both images must be whole.
 */
export function isOtherItem(table: Pick<EditedTable, 'keyNames' | 'rows'>, known: Item, now: Item): boolean {
  const names = Object.keys(known).filter(name => !table.keyNames.includes(name));
  const changed = names.filter(name => !isSame(name, known, now));
  // Many items may be alike but for one attribute.
  if (changed.length < MOST_CORRECTED) return false;
  if (changed.length > MOST_CORRECTED && changed.length * 2 >= names.length) return true;
  const isMoved = (row: Item) =>
    names.every(name => isSame(name, known, row)) && table.keyNames.some(name => !isSame(name, known, row));
  for (const row of table.rows) if (isMoved(row)) return true;
  return false;
}

function isSame(name: string, one: Item, other: Item): boolean {
  return attributeValuesEqual(one[name], ownMember(other, name));
}
