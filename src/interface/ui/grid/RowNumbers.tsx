import { memo } from 'react';
import { ROW_HEIGHT } from './gridWindow';

interface RowNumbersProps {
  first: number;
  end: number;
  rowCount: number;
  width: number;
  selectedRows: ReadonlySet<number>;
}

/** The numbers stand in one strip of their own: a part that stays in place costs more than the rest of its row. */
export const RowNumbers = memo(function RowNumbers({ first, end, rowCount, width, selectedRows }: RowNumbersProps) {
  return (
    <div
      aria-hidden
      className="sticky left-0 z-2 border-line border-r bg-panel text-faint text-small tabular-nums"
      style={{ width, height: rowCount * ROW_HEIGHT }}
    >
      {Array.from({ length: end - first }, (_, offset) => first + offset).map(rowIndex => (
        <span
          key={rowIndex}
          data-row-index={rowIndex}
          data-selected={selectedRows.has(rowIndex) || undefined}
          className="grid-row-number"
          style={{ top: rowIndex * ROW_HEIGHT }}
        >
          {rowIndex + 1}
        </span>
      ))}
    </div>
  );
});
