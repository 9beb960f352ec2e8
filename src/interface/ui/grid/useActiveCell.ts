import { type RefObject, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ColumnLayout } from './columnLayout';
import { cellElementAt, revealCell } from './gridElements';
import type { CellPosition } from './types';

/** The one cell that the Tab key leads to and the arrow keys start from. */
export function useActiveCell<Row>(
  scroller: RefObject<HTMLElement | null>,
  layout: ColumnLayout<Row>,
): { active: CellPosition; focusCell: (position: CellPosition) => void } {
  const [active, setActive] = useState<CellPosition>({ rowIndex: 0, columnIndex: 0 });

  function focusCell(position: CellPosition): void {
    const grid = scroller.current;
    if (!grid) return;
    // The active cell is always drawn, so that it can take the focus wherever it is.
    flushSync(() => setActive(position));
    revealCell(grid, position, layout);
    cellElementAt(grid, position)?.focus({ preventScroll: true });
  }
  return { active, focusCell };
}
