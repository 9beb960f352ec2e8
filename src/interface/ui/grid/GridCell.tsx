// biome-ignore-all lint/a11y/useSemanticElements: a table element lays out every cell it has
import { memo, type ReactNode } from 'react';
import type { PlacedColumn } from './columnLayout';

interface GridCellProps<Row> extends PlacedColumn<Row> {
  row: Row;
  /** The keyboard is on it, or comes to it first. */
  isActive: boolean;
}

export const GridCell = memo(function GridCell<Row>({ row, column, index, left, width, isActive }: GridCellProps<Row>) {
  return (
    <div
      role="gridcell"
      aria-colindex={index + 1}
      data-active={isActive || undefined}
      tabIndex={isActive ? 0 : -1}
      className="grid-cell"
      style={{ left, width }}
    >
      {column.renderCell(row)}
    </div>
  );
}) as <Row>(props: GridCellProps<Row>) => ReactNode;
