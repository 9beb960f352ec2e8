import type { GridRows } from '../../../ui';

/** The rows at the indexes, in the order in which they are shown. */
export function rowsInOrder<Row>(rows: GridRows<Row>, indexes: readonly number[]): Row[] {
  return indexes.toSorted((a, b) => a - b).map(index => rows.at(index)!);
}
