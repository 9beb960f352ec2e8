import type { Item } from '../../../../shared/values';
import type { ShownRows } from '../../pending/rows/ShownRows';
import type { RowIdentities } from '../rows/useRowIdentities';

/** The rows as they read now, which may be newer than when the user chose them. One that is gone stays as it was. */
export function readAgain(chosen: readonly Item[], rows: ShownRows, { of }: RowIdentities): readonly Item[] {
  // A new item may wait with the key of a stored one.
  const nameOf = (row: Item) => `${rows.changeOf(row)?.state === 'new' ? 'new ' : ''}${of(row)}`;
  const left = new Set(chosen.map(nameOf));
  const found = new Map<string, Item>();
  for (const row of rows) {
    if (left.size === 0) break;
    const name = nameOf(row);
    if (left.delete(name)) found.set(name, row);
  }
  return chosen.map(row => found.get(nameOf(row)) ?? row);
}
