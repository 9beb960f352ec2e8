import type { ColumnLayout } from './columnLayout';
import { ROW_HEIGHT } from './gridWindow';
import type { CellPosition } from './types';

/** Where in the grid an element lies: the row, and the column unless it is the row's number. */
export function positionOf(element: EventTarget): { rowIndex: number; columnIndex: number | undefined } | undefined {
  if (!(element instanceof Element)) return undefined;
  const rowIndex = element.closest<HTMLElement>('[data-row-index]')?.dataset.rowIndex;
  const column = element.closest('[role=gridcell]')?.getAttribute('aria-colindex');
  return rowIndex === undefined
    ? undefined
    : { rowIndex: Number(rowIndex), columnIndex: column ? Number(column) - 1 : undefined };
}

export function cellElementAt(grid: HTMLElement, { rowIndex, columnIndex }: CellPosition): HTMLElement | null {
  return grid.querySelector(`[data-row-index="${rowIndex}"] [role=gridcell][aria-colindex="${columnIndex + 1}"]`);
}

/** Scrolls no further than it must to show the whole cell. */
export function revealCell<Row>(
  scroller: HTMLElement,
  { rowIndex, columnIndex }: CellPosition,
  { frozen, free, frozenWidth }: ColumnLayout<Row>,
): void {
  const { scrollTop, scrollLeft, clientHeight, clientWidth } = scroller;
  const rowTop = rowIndex * ROW_HEIGHT;
  const top = Math.max(Math.min(scrollTop, rowTop), rowTop + 2 * ROW_HEIGHT - clientHeight);
  const column = free[columnIndex - frozen.length];
  const left = column
    ? Math.min(Math.max(scrollLeft, column.left + column.width - clientWidth), column.left - frozenWidth)
    : scrollLeft;
  if (top !== scrollTop || left !== scrollLeft) scroller.scrollTo(left, top);
}
