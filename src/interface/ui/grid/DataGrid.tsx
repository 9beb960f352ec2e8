import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type Ref,
  useImperativeHandle,
  useMemo,
  useRef,
} from 'react';
import { isJustNow, useHasJustChanged } from '../actions/reactionTime';
import { CellPopup, type GridPopup } from './CellPopup';
import { GridHeader } from './GridHeader';
import { GridRow } from './GridRow';
import { RowNumbers } from './RowNumbers';
import './grid.css';
import { activeCellOf, isNearView, positionOf, revealCell } from './gridElements';
import { cellAfterKey, endsLostText } from './gridKeys';
import { indexesToDraw, ROW_HEIGHT } from './gridWindow';
import type { CellPosition, GridColumn, GridHit, GridRows, GridSort } from './types';
import { findRow, useActiveCell } from './useActiveCell';
import { useColumnLayout } from './useColumnLayout';
import { useGridWindow } from './useGridWindow';
import { useReplacedRows } from './useReplacedRows';

export interface GridHandle {
  /** Gives the cell the focus, in view or not. With the key of a row, it goes to that row and shows it. */
  focusCell(position: CellPosition, rowKey?: string): void;
  /** Gives it the focus and brings it into view. */
  showCell(position: CellPosition): void;
  /** For a row that the user has just made: a click on it counts at once, although another one was there before. */
  acceptRow(rowKey: string): void;
  /** For what ends a text without a key that the grid gets: tells when no cell was open for it. */
  tellLostText(): void;
  /** For other rows than before. The keyboard starts there as well. */
  showFirstRow(): void;
}

export interface DataGridProps<Row> {
  'aria-label': string;
  columns: readonly GridColumn<Row>[];
  rows: GridRows<Row>;
  /** A text for every row that stays with it wherever it moves: the keyboard goes along. */
  rowKeys?: GridRows<string> | undefined;
  /** Whether the row with this key is gone by the user's own doing: the keyboard then goes on with the next one. */
  isRowRemoved?: ((rowKey: string) => boolean) | undefined;
  selectedRows: ReadonlySet<number>;
  /** A class for the row. It sets the variable `--row-ground` for another ground than the usual one. */
  rowClassName?: ((row: Row) => string | undefined) | undefined;
  /** The grid shows the order; the owner of the rows makes it. */
  sort?: GridSort | undefined;
  /** What there is to know of that order, for the title of its heading. */
  sortHint?: string | undefined;
  onSortChange?: ((sort: GridSort | undefined) => void) | undefined;
  onCellClick?: ((hit: GridHit<Row>, event: MouseEvent) => void) | undefined;
  onCellDoubleClick?: ((hit: GridHit<Row>, event: MouseEvent) => void) | undefined;
  /** Without a hit the click was on a heading or on empty ground. */
  onContextMenu?: ((hit: GridHit<Row> | undefined, event: MouseEvent) => void) | undefined;
  /** A key has led to another row, or a click to one that has only just come under the pointer. */
  onRowReached?: ((rowIndex: number, event: KeyboardEvent | MouseEvent) => void) | undefined;
  /** Somebody has typed a text although no cell was open, and goes on, or has pasted one. */
  onTextLost?: (() => void) | undefined;
  /** Runs before the grid's own keys; what it prevents, the grid leaves alone. */
  onKeyDown?: ((event: KeyboardEvent, active: CellPosition) => void) | undefined;
  popup?: GridPopup | undefined;
  /** Stands where the first row would be. */
  emptyText?: string | undefined;
  ref?: Ref<GridHandle> | undefined;
}

const OPENING_KEYS = ['Enter', 'F2'];

const MODIFIERS = ['Shift', 'Control', 'Meta', 'Alt'];
const DELETING_KEYS = ['Backspace', 'Delete'];

/** Milliseconds for which somebody may go on typing without a look at the rows. */
const TYPING_ON = 5000;

/** What somebody presses first who believes to be in an editor; with Ctrl, the letter selects all. */
const EDITOR_KEYS = [...OPENING_KEYS, 'a'];

/**
 * A table of any size, of which only the part in view is drawn.
 * It moves the focus and the edges of columns; rows, order and selection are its owner's.
 */
export function DataGrid<Row>({
  columns,
  rows,
  rowKeys,
  isRowRemoved,
  selectedRows,
  rowClassName,
  sort,
  sortHint,
  onSortChange,
  onCellClick,
  onCellDoubleClick,
  onContextMenu,
  onRowReached,
  onTextLost,
  onKeyDown,
  popup,
  emptyText,
  ref,
  'aria-label': label,
}: DataGridProps<Row>) {
  const scroller = useRef<HTMLDivElement>(null);
  const refusedAt = useRef<number>(undefined);
  /** The mouse gives the focus to a cell at once. */
  const pressedAt = useRef<number>(undefined);
  /** Letters that were typed one after the other and went nowhere. */
  const lostLetters = useRef(0);
  function tellLostText(): void {
    if (lostLetters.current > 1) onTextLost?.();
    lostLetters.current = 0;
  }
  const rowCount = rows.length;
  const { layout, resize } = useColumnLayout(columns, rowCount);
  const { active, activateRow, activateColumn, focusColumn, focusCell, lostKey } = useActiveCell({
    scroller,
    layout,
    rowCount,
    rowKeys,
  });
  const hasJustLostRow = useHasJustChanged(lostKey, TYPING_ON);
  const shown = useGridWindow(scroller, { rowCount, layout });
  const replacedRows = useReplacedRows(scroller, rowKeys, shown);
  useImperativeHandle(ref, () => ({
    focusCell(position, rowKey) {
      const rowIndex = focusCell(position, rowKey);
      replacedRows.accept(rowIndex);
      if (rowIndex !== position.rowIndex) revealCell(scroller.current!, { ...position, rowIndex }, layout);
    },
    showCell(position) {
      focusCell(position);
      revealCell(scroller.current!, position, layout);
    },
    acceptRow(rowKey) {
      replacedRows.accept(findRow({ rowIndex: 0, rowKey }, rowKeys));
    },
    tellLostText,
    showFirstRow() {
      activateRow(0);
      scroller.current!.scrollTop = 0;
      replacedRows.acceptAll();
    },
  }));

  const activeFree = active.columnIndex - layout.frozen.length;
  const free = useMemo(
    () =>
      indexesToDraw(shown.firstColumn, shown.endColumn, activeFree, layout.free.length).map(
        index => layout.free[index]!,
      ),
    [layout, shown.firstColumn, shown.endColumn, activeFree],
  );

  function hitOf({ target }: MouseEvent): GridHit<Row> | undefined {
    const position = positionOf(target);
    const row = position && rows.at(position.rowIndex);
    return row && { ...position, row, column: columns[position.columnIndex ?? -1] };
  }

  /** The popup keeps the focus, also when the second press of a double click comes. */
  function hasPopup(hit: GridHit<Row>): boolean {
    return hit.rowIndex === popup?.position.rowIndex && hit.columnIndex === popup.position.columnIndex;
  }

  /** The keyboard goes on from where the pointer was. */
  function focusHit({ rowIndex, columnIndex = active.columnIndex }: GridHit<Row>): void {
    focusCell({ rowIndex, columnIndex });
  }

  /** The heading that has the focus is drawn with the active column, wherever that is. */
  function receiveFocus({ target }: FocusEvent): void {
    const column = target.closest('[role=columnheader]')?.getAttribute('aria-colindex');
    if (column) activateColumn(Number(column) - 1);
    // A dialog gives the focus back to the place where it was, and another row may have come there.
    const isStray = target.matches('[role=gridcell]:not([data-active])') && !isJustNow(pressedAt.current, 50);
    if (isStray) activeCellOf(scroller.current!)?.focus({ preventScroll: true });
  }

  /** Selects a row in place of opening it. What is pressed at once is still meant for the editor. */
  function showOtherRow(rowIndex: number, event: KeyboardEvent | MouseEvent): void {
    refusedAt.current = performance.now();
    onRowReached?.(rowIndex, event);
  }
  /** Whoever means the row that was there must see first that this is another one. Selecting with keys goes on. */
  function opensNothingAt({ rowIndex }: GridHit<Row>, { detail, ctrlKey, metaKey, shiftKey }: MouseEvent): boolean {
    return detail > 0 && !ctrlKey && !metaKey && !shiftKey && replacedRows.isReplaced(rowIndex);
  }
  function click(event: MouseEvent): void {
    const hit = hitOf(event);
    tellLostText();
    if (!hit || hasPopup(hit)) return;
    focusHit(hit);
    if (opensNothingAt(hit, event)) {
      showOtherRow(hit.rowIndex, event);
      return;
    }
    refusedAt.current = undefined;
    onCellClick?.(hit, event);
  }
  function openMenu(event: MouseEvent): void {
    const hit = hitOf(event);
    if (hit && !hasPopup(hit)) focusHit(hit);
    onContextMenu?.(hit, event);
  }
  function doubleClick(event: MouseEvent): void {
    const hit = hitOf(event);
    if (hit && !opensNothingAt(hit, event)) onCellDoubleClick?.(hit, event);
  }

  /** From a heading, the keyboard goes to the cell below it. */
  function leaveHeading(event: KeyboardEvent): void {
    const isInHeading = event.target instanceof Element && event.target.closest('[role=columnheader]');
    if (!isInHeading || event.key !== 'ArrowDown' || rowCount === 0) return;
    event.preventDefault();
    const firstInView = Math.ceil(scroller.current!.scrollTop / ROW_HEIGHT);
    const rowIndex = Math.min(firstInView, rowCount - 1);
    focusCell({ ...active, rowIndex });
    onRowReached?.(rowIndex, event);
  }
  /** What comes first in the new order is of interest. With the mouse, one goes on there, and not by sorting again. */
  function showStartOfOrder({ target, detail }: MouseEvent): void {
    if (!(target instanceof Element && target.closest('[role=columnheader] button'))) return;
    scroller.current!.scrollTop = 0;
    activateRow(0);
    if (detail > 0) setTimeout(() => activeCellOf(scroller.current!)?.focus({ preventScroll: true }));
  }
  function pressKey(event: KeyboardEvent): void {
    if (!positionOf(event.target)) {
      leaveHeading(event);
      return;
    }
    const isLetter = event.key.length === 1 && !event.ctrlKey && !event.metaKey && !event.altKey;
    const isTextLost = endsLostText(event, lostLetters.current);
    if (lostLetters.current > 0 && DELETING_KEYS.includes(event.key)) {
      // Who takes back a slip in a text means no row.
      event.preventDefault();
      lostLetters.current = 0;
      onTextLost?.();
      return;
    }
    // It would press the button of the cell.
    if (lostLetters.current > 0 && event.key === ' ') event.preventDefault();
    // One letter may be a slip, but a digit is a value.
    const weight = /\d/.test(event.key) ? 2 : 1;
    if (!MODIFIERS.includes(event.key)) lostLetters.current = isLetter ? lostLetters.current + weight : 0;
    if (isTextLost) onTextLost?.();
    if (isTextLost && onTextLost && !event.key.startsWith('Arrow')) {
      // What comes next is meant for the next cell.
      if (event.key === 'Tab') onKeyDown?.(event, active);
      event.preventDefault();
      return;
    }
    const isLost = lostKey !== undefined && !isRowRemoved?.(lostKey);
    const isSeen = isNearView(scroller.current!, active, layout);
    if (OPENING_KEYS.includes(event.key)) revealCell(scroller.current!, active, layout);
    if ((isLost || !isSeen) && OPENING_KEYS.includes(event.key)) {
      event.preventDefault();
      focusCell(active);
      showOtherRow(active.rowIndex, event);
      return;
    }
    if (isJustNow(refusedAt.current) && EDITOR_KEYS.includes(event.key)) event.preventDefault();
    else onKeyDown?.(event, active);
    if (event.defaultPrevented) return;
    const pageSize = Math.floor(scroller.current!.clientHeight / ROW_HEIGHT) - 2;
    // The next row has come to the place of one that is gone. Later, the user has seen that.
    const isNextHere = event.key === 'ArrowDown' && lostKey !== undefined && hasJustLostRow();
    const next = isNextHere ? active : cellAfterKey(event, active, { rowCount, columnCount: columns.length, pageSize });
    if (!next) return;
    event.preventDefault();
    // Whoever goes on from a row that has moved away expects another one.
    if (!isSeen) refusedAt.current = performance.now();
    // Who only moves along a row may still take it for the one that was there.
    if (lostKey !== undefined && next.rowIndex === active.rowIndex && !isNextHere) focusColumn(next.columnIndex);
    else focusCell(next);
    revealCell(scroller.current!, next, layout);
    // A frozen column is always in view; those beside it come back as well.
    if (event.key === 'Home') scroller.current!.scrollLeft = 0;
    if (isNextHere || next.rowIndex !== active.rowIndex) onRowReached?.(next.rowIndex, event);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a table element lays out all of its rows
    <div
      ref={scroller}
      role="grid"
      aria-label={label}
      aria-rowcount={rowCount + 1}
      aria-colcount={columns.length}
      aria-multiselectable
      className="relative min-h-0 flex-1 select-none overflow-auto bg-ground outline-none [contain:strict]"
      onFocus={receiveFocus}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget)) tellLostText();
      }}
      // What stands in a cell may keep its presses to itself.
      onMouseDownCapture={() => {
        pressedAt.current = performance.now();
      }}
      onClickCapture={click}
      onClick={showStartOfOrder}
      onDoubleClick={doubleClick}
      onContextMenu={openMenu}
      onKeyDown={pressKey}
    >
      <div
        role="presentation"
        className="relative min-w-full"
        style={{ height: (rowCount + 1) * ROW_HEIGHT, width: layout.width }}
      >
        <GridHeader
          layout={layout}
          free={free}
          activeColumn={active.columnIndex}
          sort={sort}
          sortHint={sortHint}
          onSortChange={onSortChange}
          onResize={resize}
        />
        <RowNumbers
          first={shown.firstRow}
          end={shown.endRow}
          rowCount={rowCount}
          width={layout.rowNumbersWidth}
          selectedRows={selectedRows}
        />
        {indexesToDraw(shown.firstRow, shown.endRow, active.rowIndex, rowCount).map(rowIndex => {
          const row = rows.at(rowIndex)!;
          return (
            <GridRow
              key={rowIndex}
              row={row}
              rowIndex={rowIndex}
              layout={layout}
              free={free}
              activeColumn={rowIndex === active.rowIndex ? active.columnIndex : undefined}
              isSelected={selectedRows.has(rowIndex)}
              className={rowClassName?.(row)}
            />
          );
        })}
        {rowCount === 0 && <p className="sticky left-0 w-max px-4 py-3 text-soft">{emptyText}</p>}
        {popup && <CellPopup key={popup.id} scroller={scroller} layout={layout} {...popup} />}
      </div>
    </div>
  );
}
