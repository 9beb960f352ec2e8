import { attributeValuesEqual, type Item, ownMember } from '../../../../shared/values';
import type { EditedTable } from './EditedTable';

/** Fewer may be the work of somebody who corrects the item, or be alike in other items. */
const LEAST_ATTRIBUTES = 3;

/**
 * Whether another item may stand where this one was: most of what was known of it is different now, or all of that stands
 * in another place, to which somebody may have moved it. Both images must be whole.
 */
export function isOtherItem(table: EditedTable, known: Item, now: Item): boolean {
  const names = Object.keys(known).filter(name => !table.keyNames.includes(name));
  const hasAll = (item: Item) => names.every(name => isSame(name, known, item));
  if (names.length < LEAST_ATTRIBUTES || hasAll(now)) return false;
  const changed = names.filter(name => !isSame(name, known, now));
  if (changed.length >= LEAST_ATTRIBUTES && changed.length * 2 > names.length) return true;
  const isElsewhere = (row: Item) => table.keyNames.some(name => !isSame(name, known, row));
  for (const row of table.rows) if (hasAll(row) && isElsewhere(row)) return true;
  return false;
}

function isSame(name: string, one: Item, other: Item): boolean {
  return attributeValuesEqual(one[name], ownMember(other, name));
}
