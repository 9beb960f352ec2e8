import { attributeValuesEqual, type Item, type LosslessValue, ownMember } from '../../../../shared/values';
import { withAttributesOf } from './transferChanges';

interface LoadedTable {
  keyNames: readonly string[];
  /** Absent where the item is not looked for in other places. */
  rows?: Iterable<Item> | undefined;
}

/**
 * Whether another item may stand where this one was: half of what was known of it is different now, or all of that stands
 * in another place, to which somebody may have moved it. Both images must be whole.
 */
export function isOtherItem({ keyNames, rows = [] }: LoadedTable, known: Item, now: Item): boolean {
  const names = Object.keys(known).filter(name => !keyNames.includes(name));
  const changed = names.filter(name => !isSame(name, known, now));
  // Many items may be alike but for one attribute, and somebody may have corrected that.
  if (changed.length < 2) return false;
  if (changed.length * 2 >= names.length) return true;
  const isMoved = (row: Item) =>
    names.every(name => isSame(name, known, row)) && keyNames.some(name => !isSame(name, known, row));
  return changed.some(name => {
    const row = rowsBy(name, rows).get(known[name]);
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

type RowsByValue = ReadonlyMap<LosslessValue | undefined, Item | undefined>;

/** By the names of attributes: thousands of rows are gone through once for each, however many items are looked for. */
const knownRows = new WeakMap<Iterable<Item>, Map<string, RowsByValue>>();

/** Rows by texts and numbers that only they have: where several share a value, none needs to be the one looked for. */
function rowsBy(name: string, rows: Iterable<Item>): RowsByValue {
  const ofRows = knownRows.get(rows) ?? new Map<string, RowsByValue>();
  knownRows.set(rows, ofRows);
  const known = ofRows.get(name);
  if (known) return known;
  const byValue = new Map<LosslessValue | undefined, Item | undefined>();
  for (const row of rows) {
    const value = ownMember(row, name);
    if (typeof value === 'string' || typeof value === 'number')
      byValue.set(value, byValue.has(value) ? undefined : row);
  }
  ofRows.set(name, byValue);
  return byValue;
}
