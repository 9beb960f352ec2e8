import { type RefObject, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ColumnLayout } from './columnLayout';
import { cellElementAt } from './gridElements';
import type { CellPosition } from './types';

interface ActiveCellOptions<Row> {
  scroller: RefObject<HTMLElement | null>;
  layout: ColumnLayout<Row>;
  rowCount: number;
}

/** The one cell that the Tab key leads to and the arrow keys start from. */
export function useActiveCell<Row>({ scroller, layout, rowCount }: ActiveCellOptions<Row>) {
  const [position, setPosition] = useState<CellPosition>({ rowIndex: 0, columnIndex: 0 });
  // Rows and columns may have gone since it was chosen.
  const rowIndex = Math.min(position.rowIndex, Math.max(0, rowCount - 1));
  const columnIndex = Math.min(position.columnIndex, Math.max(0, layout.frozen.length + layout.free.length - 1));

  /** Leaves the grid where it is: what is under the pointer must not move. */
  function focusCell(position: CellPosition): void {
    const grid = scroller.current;
    if (!grid) return;
    // The active cell is always drawn, so that it can take the focus wherever it is.
    flushSync(() => setPosition(position));
    cellElementAt(grid, position)?.focus({ preventScroll: true });
  }
  return { active: { rowIndex, columnIndex }, activate: setPosition, focusCell };
}
