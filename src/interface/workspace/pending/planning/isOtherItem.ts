import { attributeValuesEqual, type Item, ownMember } from '../../../../shared/values';
import type { LoadedValues } from './LoadedValues';
import { withAttributesOf } from './transferChanges';

interface LoadedTable {
  keyNames: readonly string[];
  /** Absent where the item is not looked for in other places. */
  values?: LoadedValues;
}

/**
 * Whether another item may stand where this one was: half of what was known of it is different now, or all of that stands
 * in another place, to which somebody may have moved it. Both images must be whole.
 */
export function isOtherItem({ keyNames, values }: LoadedTable, known: Item, now: Item): boolean {
  const names = Object.keys(known).filter(name => !keyNames.includes(name));
  const changed = names.filter(name => !isSame(name, known, now));
  // Many items may be alike but for one attribute, and somebody may have corrected that.
  if (changed.length < 2) return false;
  if (changed.length * 2 >= names.length) return true;
  // Where several rows share a value, these are just alike, and none of them needs to have come from here.
  const isMoved = (row: Item) =>
    names.every(name => isSame(name, known, row)) && keyNames.some(name => !isSame(name, known, row));
  return changed.some(name => {
    const row = values?.onlyRowWith(name, known[name]);
    return row !== undefined && isMoved(row);
  });
}

/** The same for an item of which only some attributes may be loaded: the others tell nothing. */
export function isOtherRow(
  table: LoadedTable,
  known: Item,
  { image, isComplete }: { image: Item; isComplete: boolean },
): boolean {
  return isOtherItem(table, isComplete ? known : withAttributesOf(known, {}, Object.keys(image)), image);
}

function isSame(name: string, one: Item, other: Item): boolean {
  return attributeValuesEqual(one[name], ownMember(other, name));
}
