import type { ColumnGroup, PlacedColumn } from './types';

export interface GridLayout {
  /** Those of the selected index: they stay in view. */
  readonly keys: readonly PlacedColumn[];
  readonly keysWidth: number;
  readonly others: readonly PlacedColumn[];
  readonly groups: readonly { readonly group: ColumnGroup; readonly left: number; readonly width: number }[];
  readonly width: number;
}

/** Puts the columns side by side, in their groups. The first group holds the keys. */
export function layOutColumns(groups: readonly ColumnGroup[]): GridLayout {
  let width = 0;
  const placed = groups.map(group => {
    const left = width;
    const columns = group.columns.map(column => {
      const place = { column, left: width };
      width += column.width;
      return place;
    });
    return { group, left, width: width - left, columns };
  });
  const [keys, ...others] = placed;
  return {
    keys: keys?.columns ?? [],
    keysWidth: keys?.width ?? 0,
    others: others.flatMap(({ columns }) => columns),
    groups: placed.filter(group => group.width > 0),
    width,
  };
}
