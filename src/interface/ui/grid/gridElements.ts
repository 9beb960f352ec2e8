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

/** The cell that the keyboard is on, or comes to first. */
export function activeCellOf(grid: HTMLElement): HTMLElement | null {
  return grid.querySelector('[role=gridcell][data-active]');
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

/** Whether the cell shows, or is so near that it has not gone far since it did. */
export function isNearView<Row>(
  { scrollTop, scrollLeft, clientHeight, clientWidth }: HTMLElement,
  { rowIndex, columnIndex }: CellPosition,
  { frozen, free, frozenWidth }: ColumnLayout<Row>,
): boolean {
  const rowTop = (rowIndex + 1) * ROW_HEIGHT;
  if (rowTop <= scrollTop - clientHeight || rowTop >= scrollTop + 2 * clientHeight) return false;
  const column = free[columnIndex - frozen.length];
  return !column || (column.left + column.width > scrollLeft + frozenWidth && column.left < scrollLeft + clientWidth);
}

/** Beside the text of a cell. */
const PADDING = 21;

/** The width at which no drawn cell of the heading's column cuts anything off. */
export function widthToFit(heading: Element): number {
  const range = document.createRange();
  const selector = `[aria-colindex="${heading.getAttribute('aria-colindex')}"] > :first-child`;
  const contents = heading.closest('[role=grid]')?.querySelectorAll(selector) ?? [];
  const widths = Array.from(contents, content => {
    if (content.scrollWidth > content.clientWidth) return content.scrollWidth;
    range.selectNodeContents(content);
    return range.getBoundingClientRect().width + PADDING;
  });
  return Math.ceil(Math.max(...widths));
}
