import { type KeyboardEvent, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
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
export function useNextCell({ rows, identities, columns, grid, canEdit, edit, selectRow }: NextCellOptions) {
  const [next, setNext] = useState<CellOfRow>();
  /** The cell from which the keys lead on without an editor: one that was just saved, or that can't be edited. */
  const passed = useRef<CellOfRow & { savedAt?: number }>(undefined);

  const openNext = useEffectEvent((cell: CellOfRow) => {
    setNext(undefined);
    // A new key has put another row above it.
    const rowIndex = findRow(cell, identities);
    const row = rowIndex === undefined ? undefined : rows.at(rowIndex);
    const column = columns[cell.columnIndex];
    if (rowIndex === undefined || !row || !column) return;
    const position = { rowIndex, columnIndex: cell.columnIndex };
    if (!cell.staysClosed && column.isEditable && canEdit(column, row)) {
      grid.current?.showCell(position);
      edit(position, cell.isByArrow);
      return;
    }
    passed.current = { ...cell, ...position };
    // Within an effect, the cell can't be drawn to take the focus.
    queueMicrotask(() => grid.current?.showCell(position));
  });
  useEffect(() => {
    if (next) openNext(next);
  }, [next]);

  return {
    /** Opens the cell as soon as what was saved before is in its row. */
    goTo(cell: CellOfRow): void {
      if (columns[cell.columnIndex]) setNext(cell);
    },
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
        setNext({ rowKey: nextKey, rowIndex: nextRow, columnIndex, isByArrow: true });
        return;
      }
      const nextIndex = columnIndex + (event.shiftKey ? -1 : 1);
      if (event.key !== 'Tab' || !columns[nextIndex]) return;
      event.preventDefault();
      setNext({ rowKey: from.rowKey, rowIndex, columnIndex: nextIndex });
    },
  };
}
