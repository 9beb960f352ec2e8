import type { GridColumn } from './types';

/** A column with its place, in pixels from the left edge of its row. */
export interface PlacedColumn<Row> {
  column: GridColumn<Row>;
  index: number;
  left: number;
  width: number;
}

export interface ColumnLayout<Row> {
  rowNumbersWidth: number;
  frozen: PlacedColumn<Row>[];
  free: PlacedColumn<Row>[];
  /** Of the row numbers and the frozen columns. */
  frozenWidth: number;
  /** Of a whole row. */
  width: number;
}

const MIN_WIDTH = 48;
const MAX_WIDTH = 2000;

export function clampColumnWidth(width: number): number {
  return Math.min(MAX_WIDTH, Math.max(MIN_WIDTH, Math.round(width)));
}

/** Lines the columns up behind the row numbers; `widths` holds those that the user has changed, by the column's key. */
export function placeColumns<Row>(
  columns: readonly GridColumn<Row>[],
  widths: ReadonlyMap<string, number>,
  rowNumbersWidth: number,
): ColumnLayout<Row> {
  let left = rowNumbersWidth;
  const placed = columns.map((column, index) => {
    const width = widths.get(column.key) ?? column.width;
    left += width;
    return { column, index, left: left - width, width };
  });
  const frozenCount = columns.filter(({ isFrozen }) => isFrozen).length;
  const free = placed.slice(frozenCount);
  const frozen = placed.slice(0, frozenCount);
  return { rowNumbersWidth, frozen, free, frozenWidth: free[0]?.left ?? left, width: left };
}

/** Fits the last row's number and some room beside it. */
export function rowNumbersWidthFor(rowCount: number): number {
  return 16 + 8 * Math.max(4, String(rowCount).length);
}
