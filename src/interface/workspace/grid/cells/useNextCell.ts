import { type KeyboardEvent, type RefObject, useLayoutEffect, useRef } from 'react';
import type { Item } from '../../../../shared/values';
import { type CellPosition, findRow, type GridHandle, isJustNow } from '../../../ui';
import type { ShownRows } from '../../pending/rows/ShownRows';
import type { ItemColumn } from '../columns/ItemColumn';
import type { RowIdentities } from '../rows/useRowIdentities';

interface CellOfRow extends CellPosition {
  /** The row is found by it wherever it moves. */
  rowKey: string;
  /** The user may not expect its editor to be open. */
  isByArrow?: boolean;
  staysClosed?: boolean;
}

/** Milliseconds for which somebody may still mean the text that was just saved. */
const SLIP_TIME = 5000;

interface NextCellOptions {
  rows: ShownRows;
  identities: RowIdentities;
  columns: readonly ItemColumn[];
  grid: RefObject<GridHandle | null>;
  canEdit: (column: ItemColumn, row: Item) => boolean;
  edit: (position: CellPosition, isByArrow?: boolean) => void;
  selectRow: (rowIndex: number) => void;
}

/** Leads from cell to cell by Tab and arrows: one column or row on, so that the same keys fill the same cells everywhere. */
export function useNextCell(options: NextCellOptions) {
  const { identities, columns, grid, edit, selectRow } = options;
  /** The event that saves a cell draws its row anew, and goes on from there. */
  const latest = useRef(options);
  useLayoutEffect(() => {
    latest.current = options;
  });
  /** The cell from which the keys lead on without an editor: one that was just saved, or that can't be edited. */
  const passed = useRef<CellOfRow & { savedAt?: number }>(undefined);

  function goTo(cell: CellOfRow): void {
    const { rows, identities, columns, canEdit, edit } = latest.current;
    // A new key has put another row above it.
    const rowIndex = findRow(cell, identities);
    const row = rowIndex === undefined ? undefined : rows.at(rowIndex);
    const column = columns[cell.columnIndex];
    if (rowIndex === undefined || !row || !column) return;
    const position = { rowIndex, columnIndex: cell.columnIndex };
    grid.current?.showCell(position);
    if (!cell.staysClosed && column.isEditable && canEdit(column, row)) edit(position, cell.isByArrow);
    else passed.current = { ...cell, ...position };
  }

  return {
    /** Opens the cell, or gives it the keyboard. */
    goTo,
    /** The keys lead on from this cell, whose editor has closed. */
    startFrom(cell: CellOfRow): void {
      passed.current = { ...cell, savedAt: performance.now() };
    },
    /** For the keys of the rows. */
    passOn(event: KeyboardEvent, { rowIndex, columnIndex }: CellPosition): void {
      const from = passed.current;
      if (from?.columnIndex !== columnIndex || from.rowKey !== identities.at(rowIndex)) {
        passed.current = undefined;
        return;
      }
      const isSlip =
        event.key === 'Backspace' && (event.ctrlKey || event.metaKey) && isJustNow(from.savedAt, SLIP_TIME);
      if (isSlip) {
        // Elsewhere, these keys delete the row.
        event.preventDefault();
        edit({ rowIndex, columnIndex });
        return;
      }
      const nextRow = rowIndex + (event.key === 'ArrowUp' ? -1 : 1);
      const nextKey = nextRow < 0 ? undefined : identities.at(nextRow);
      if (from.isByArrow && /^Arrow(?:Up|Down)$/.test(event.key) && nextKey !== undefined) {
        event.preventDefault();
        selectRow(nextRow);
        goTo({ rowKey: nextKey, rowIndex: nextRow, columnIndex, isByArrow: true });
        return;
      }
      const nextIndex = columnIndex + (event.shiftKey ? -1 : 1);
      if (event.key !== 'Tab' || !columns[nextIndex]) return;
      event.preventDefault();
      goTo({ rowKey: from.rowKey, rowIndex, columnIndex: nextIndex });
    },
  };
}
