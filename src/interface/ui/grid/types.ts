import type { ReactNode } from 'react';
import type { Icon } from '../icons';

export interface GridColumn<Row> {
  /** Unique in the grid. */
  key: string;
  name: string;
  icon?: Icon | undefined;
  /** In pixels, until the user moves the column's edge. */
  width: number;
  /** Stays at the left while the others scroll. Frozen columns come before all others. */
  isFrozen?: boolean | undefined;
  isSortable?: boolean | undefined;
  /** Runs for every cell that scrolls into view: keep it cheap, and the function the same. */
  renderCell: (row: Row) => ReactNode;
}

/** Rows in their order: an array, or whatever can be read like one. */
export interface GridRows<Row> {
  readonly length: number;
  at(index: number): Row | undefined;
}

export interface GridSort {
  columnKey: string;
  direction: 'ASC' | 'DESC';
}

export interface CellPosition {
  rowIndex: number;
  columnIndex: number;
}

/** What the pointer is on. Without a column it is the number of the row. */
export interface GridHit<Row> {
  row: Row;
  rowIndex: number;
  column?: GridColumn<Row> | undefined;
  columnIndex?: number | undefined;
}
