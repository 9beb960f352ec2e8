import type { ColumnLayout, PlacedColumn } from './columnLayout';

export const ROW_HEIGHT = 26;

/** Rows beyond the edges, which are there already when the next movement shows them. */
export const EXTRA_ROWS = 4;

/** The part of the grid that is drawn. The ends are the first that are not; columns are counted among the free ones. */
export interface GridWindow {
  firstRow: number;
  endRow: number;
  firstColumn: number;
  endColumn: number;
}

/** What the scrolled element shows of its content, in pixels. */
export interface View {
  top: number;
  left: number;
  height: number;
  width: number;
}

/** Asks the browser, which is slow while the page is changing: call it when an event says that the answer is new. */
export function viewOf({ scrollTop, scrollLeft, clientHeight, clientWidth }: HTMLElement): View {
  return { top: scrollTop, left: scrollLeft, height: clientHeight, width: clientWidth };
}

export interface GridShape {
  rowCount: number;
  /** How many rows beyond either edge are drawn. */
  extraRows: number;
  layout: Pick<ColumnLayout<unknown>, 'frozenWidth'> & { free: readonly Pick<PlacedColumn<unknown>, 'left'>[] };
}

export function windowOf({ top, left, height, width }: View, { rowCount, extraRows, layout }: GridShape): GridWindow {
  const { free, frozenWidth } = layout;
  return {
    firstRow: Math.max(0, Math.floor(top / ROW_HEIGHT) - extraRows),
    endRow: Math.min(rowCount, Math.ceil((top + height) / ROW_HEIGHT) + extraRows),
    firstColumn: Math.max(0, countColumnsBefore(free, left + frozenWidth) - 1),
    endColumn: countColumnsBefore(free, left + width),
  };
}

export function isSameWindow(a: GridWindow, b: GridWindow): boolean {
  return (
    a.firstRow === b.firstRow && a.endRow === b.endRow && a.firstColumn === b.firstColumn && a.endColumn === b.endColumn
  );
}

/** How many columns begin before the place. */
function countColumnsBefore(columns: GridShape['layout']['free'], place: number): number {
  let start = 0;
  let end = columns.length;
  while (start < end) {
    const middle = (start + end) >> 1;
    if (columns[middle]!.left < place) start = middle + 1;
    else end = middle;
  }
  return start;
}

/** The indexes from `start` up to `end`, and one more that is always drawn, if it exists. In their order. */
export function indexesToDraw(start: number, end: number, always: number, count: number): number[] {
  const indexes = Array.from({ length: Math.max(0, end - start) }, (_, offset) => start + offset);
  if (always < 0 || always >= count) return indexes;
  if (always < start) indexes.unshift(always);
  else if (always >= end) indexes.push(always);
  return indexes;
}
