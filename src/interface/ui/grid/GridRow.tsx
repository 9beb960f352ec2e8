// biome-ignore-all lint/a11y/useSemanticElements: a table element lays out every row it has
// biome-ignore-all lint/a11y/useFocusableInteractive: the focus moves among the cells and the buttons of the headings
import { memo, type ReactNode } from 'react';
import type { ColumnLayout, PlacedColumn } from './columnLayout';
import { GridCell } from './GridCell';
import { ROW_HEIGHT } from './gridWindow';

interface GridRowProps<Row> {
  row: Row;
  rowIndex: number;
  layout: ColumnLayout<Row>;
  /** Those of the free columns that are drawn. */
  free: readonly PlacedColumn<Row>[];
  /** The column that the keyboard is on; none in most rows. */
  activeColumn: number | undefined;
  isSelected: boolean;
  className: string | undefined;
}

export const GridRow = memo(function GridRow<Row>({
  row,
  rowIndex,
  layout,
  free,
  activeColumn,
  isSelected,
  className,
}: GridRowProps<Row>) {
  const drawCell = (place: PlacedColumn<Row>) => (
    <GridCell key={place.column.key} row={row} {...place} isActive={place.index === activeColumn} />
  );
  return (
    <div
      role="row"
      // The header is the first row.
      aria-rowindex={rowIndex + 2}
      aria-selected={isSelected}
      data-row-index={rowIndex}
      className={className ? `grid-row ${className}` : 'grid-row'}
      style={{ top: (rowIndex + 1) * ROW_HEIGHT }}
    >
      {layout.frozen.length > 0 && (
        <div role="presentation" className="grid-frozen" style={{ width: layout.frozenWidth }}>
          {layout.frozen.map(drawCell)}
        </div>
      )}
      {free.map(drawCell)}
    </div>
  );
}) as <Row>(props: GridRowProps<Row>) => ReactNode;
