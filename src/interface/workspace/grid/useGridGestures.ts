/*
 * Turns clicks, double clicks and keys in the grid into calls of the functions passed in, and
 * keeps no state of its own. Pointer and keyboard meet in `openCell`, which edits attribute cells
 * and explores the row for other columns. Selection changes go through `select` or straight to
 * `setSelectedRows`. Keys are first translated by `commandOf`, and those without a command are
 * left to the browser.
 */
import type { KeyboardEvent, MouseEvent } from 'react';
import type { Item } from '../../../shared/values';
import type { CellPosition, DataGridProps, GridHit, GridRows } from '../../ui';
import type { ItemColumn } from './columns/ItemColumn';
import { rangeOf } from './rows/changeSelection';
import type { RowSelection } from './rows/useRowSelection';

interface GridGesturesOptions {
  rows: GridRows<Item>;
  columns: readonly ItemColumn[];
  selection: RowSelection;
  /** Says why, when the cell cannot be edited. */
  editCell: (position: CellPosition) => void;
  explorePaths: (row: Item) => void;
  editRow: (row: Item) => void;
  copy: (row: Item, column: ItemColumn) => void;
  deleteSelected: () => void;
}

type Gesture = 'onCellClick' | 'onCellDoubleClick' | 'onRowReached' | 'onKeyDown';
type Gestures = { [Name in Gesture]: NonNullable<DataGridProps<Item>[Name]> };

/** What the pointer and the keys do in the grid: select, open, copy and delete. */
export function useGridGestures(options: GridGesturesOptions): Gestures {
  const { rows, columns, selection, editCell, explorePaths, editRow, copy, deleteSelected } = options;
  const { selectedRows, toggleSelectedRow, setSelectedRows } = selection;

  // A plain click on the row that is already the only selected one changes nothing. With Meta,
  // Ctrl or Shift the click is passed on even then, since it can mean something else.
  function select(rowIndex: number, isMeta: boolean, isShift: boolean): void {
    const isSame = selectedRows.length === 1 && selectedRows[0] === rowIndex;
    if (isMeta || isShift || !isSame) toggleSelectedRow(rowIndex, { isMeta, isShift });
  }

  function openCell(row: Item, position: CellPosition): void {
    if (columns[position.columnIndex]?.isAttribute) editCell(position);
    else explorePaths(row);
  }

  return {
    onCellClick({ row, rowIndex, columnIndex }: GridHit<Item>, event: MouseEvent) {
      if (event.altKey) {
        // The keyboard is here now: what it deletes must not be a row out of sight.
        if (!selectedRows.includes(rowIndex)) setSelectedRows([rowIndex]);
        editRow(row);
        return;
      }
      const isMeta = event.metaKey || event.ctrlKey;
      select(rowIndex, isMeta, event.shiftKey);
      // The press often lands on an icon or text inside the button, so the ancestors are searched
      // too. An event target need not be an element, and only elements have `closest`.
      const isOnButton = event.target instanceof Element && event.target.closest('button') !== null;
      // A click with a modifier is about the selection alone, so it must not open anything on its
      // way.
      if (isOnButton && columnIndex !== undefined && !isMeta && !event.shiftKey)
        openCell(row, { rowIndex, columnIndex });
    },

    onCellDoubleClick({ rowIndex, columnIndex }: GridHit<Item>) {
      if (columnIndex !== undefined && columns[columnIndex]?.isAttribute) editCell({ rowIndex, columnIndex });
    },

    /** With Shift the selection grows and shrinks from the row where it began. */
    onRowReached(rowIndex: number, { shiftKey }: KeyboardEvent | MouseEvent) {
      // `selectedRows` is in the order of selection, so its first entry is the anchor, not the
      // topmost row. With nothing selected, Shift selects just the row that was reached.
      const first = shiftKey ? selectedRows[0] : undefined;
      setSelectedRows(first === undefined ? [rowIndex] : rangeOf(first, rowIndex));
    },

    onKeyDown(event: KeyboardEvent, active: CellPosition) {
      const command = commandOf(event);
      const row = rows.at(active.rowIndex);
      const column = columns[active.columnIndex];
      if (!command || !row || !column) return;
      // Comes after the check, so that keys without a command, or without a cell beneath them,
      // keep their usual effect.
      event.preventDefault();
      if (command === 'copy') copy(row, column);
      else if (command === 'delete') deleteSelected();
      else if (command === 'selectAll') setSelectedRows(rangeOf(0, rows.length - 1));
      else openCell(row, active);
    },
  };
}

/**
 * Enter and F2 work only without modifiers, the others only with Meta or Ctrl: a bare Delete gives
 * nothing, and so does Ctrl+Enter.
 */
function commandOf({ key, metaKey, ctrlKey, altKey, shiftKey }: KeyboardEvent) {
  if (altKey || shiftKey) return undefined;
  if (!metaKey && !ctrlKey) return key === 'Enter' || key === 'F2' ? 'open' : undefined;
  switch (key) {
    case 'a':
      return 'selectAll';
    case 'c':
      return 'copy';
    case 'Delete':
    case 'Backspace':
      return 'delete';
    default:
      return undefined;
  }
}
