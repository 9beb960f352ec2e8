import { type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ColumnLayout } from './columnLayout';
import { activeCellOf, positionOf } from './gridElements';
import type { CellPosition, GridRows } from './types';

interface ActiveCellOptions<Row> {
  scroller: RefObject<HTMLElement | null>;
  layout: ColumnLayout<Row>;
  rowCount: number;
  rowKeys: GridRows<string> | undefined;
}

interface RowPlace {
  rowIndex: number;
  /** Of the row that is meant wherever it moves; without one it is whatever stands in the place. */
  rowKey?: string | undefined;
}

interface ActiveCell extends CellPosition, RowPlace {
  /** Of the column that the cell stays with as long as it is there. */
  columnKey?: string | undefined;
  /** Of the row that is gone, and in whose place another one may stand. */
  lostKey?: string | undefined;
}

/** The one cell that the Tab key leads to and the arrow keys start from. It follows its row and its column. */
export function useActiveCell<Row>(options: ActiveCellOptions<Row>) {
  const { scroller, layout, rowCount, rowKeys } = options;
  const [chosen, setChosen] = useState<ActiveCell>({ rowIndex: 0, columnIndex: 0 });
  const [lastKeys, setLastKeys] = useState(rowKeys);
  if (lastKeys !== rowKeys) setLastKeys(rowKeys);
  const found = useMemo(() => followRow(chosen, lastKeys, rowKeys), [chosen, lastKeys, rowKeys]);
  if (!found) {
    const nextRow = findNextRow(chosen.rowIndex, lastKeys, rowKeys);
    setChosen({ ...chosen, rowIndex: nextRow, rowKey: undefined, lostKey: chosen.rowKey });
  } else if (found.rowIndex !== chosen.rowIndex || found.rowKey !== chosen.rowKey) setChosen({ ...chosen, ...found });
  // Rows and columns may have gone since it was chosen.
  const rowIndex = Math.min(found?.rowIndex ?? chosen.rowIndex, Math.max(0, rowCount - 1));
  const columns = useMemo(() => [...layout.frozen, ...layout.free].map(({ column }) => column.key), [layout]);
  const foundColumn = chosen.columnKey === undefined ? -1 : columns.indexOf(chosen.columnKey);
  const columnIndex = foundColumn < 0 ? Math.min(chosen.columnIndex, Math.max(0, columns.length - 1)) : foundColumn;

  const lastRowIndex = useRef(rowIndex);
  useLayoutEffect(() => {
    const focused = document.activeElement;
    const hasMoved = focused && positionOf(focused)?.rowIndex === lastRowIndex.current;
    if (lastRowIndex.current !== rowIndex && hasMoved && scroller.current?.contains(focused)) {
      activeCellOf(scroller.current)?.focus({ preventScroll: true });
    }
    lastRowIndex.current = rowIndex;
  }, [rowIndex, scroller]);

  /** Leaves the grid where it is: what is under the pointer must not move. Gives the index of the row. */
  function focusCell(position: CellPosition, rowKey = rowKeys?.at(position.rowIndex)): number {
    const grid = scroller.current;
    if (!grid) return position.rowIndex;
    // The active cell is always drawn, so that it can take the focus wherever it is.
    flushSync(() => setChosen({ ...position, rowKey, columnKey: columns[position.columnIndex] }));
    const cell = activeCellOf(grid);
    cell?.focus({ preventScroll: true });
    return (cell && positionOf(cell)?.rowIndex) ?? position.rowIndex;
  }
  function activateColumn(index: number): void {
    setChosen(cell => ({ ...cell, columnIndex: index, columnKey: columns[index] }));
  }
  return {
    active: { rowIndex, columnIndex },
    focusCell,
    activateRow: (index: number) => setChosen({ rowIndex: index, columnIndex, columnKey: chosen.columnKey }),
    activateColumn,
    focusColumn(index: number) {
      flushSync(() => activateColumn(index));
      activeCellOf(scroller.current!)?.focus({ preventScroll: true });
    },
    lostKey: chosen.lostKey,
  };
}

/** The index of the row that is nearest to where it was; nothing when it is gone. */
export function findRow({ rowIndex, rowKey }: RowPlace, rowKeys: GridRows<string> | undefined): number | undefined {
  if (rowKey === undefined || !rowKeys) return rowIndex;
  for (let distance = 0; distance <= Math.max(rowIndex, rowKeys.length - rowIndex); distance++) {
    if (rowKeys.at(rowIndex + distance) === rowKey) return rowIndex + distance;
    if (distance <= rowIndex && rowKeys.at(rowIndex - distance) === rowKey) return rowIndex - distance;
  }
  return undefined;
}

/** Where the row stands among those that have come after the others; nothing when it is gone. */
export function followRow(
  row: RowPlace,
  before: GridRows<string> | undefined,
  now: GridRows<string> | undefined,
): RowPlace | undefined {
  const { rowIndex, rowKey } = row;
  const found = findRow(row, now);
  if (found === undefined) return undefined;
  if (!before || !now || !isTwin(row, found, before, now)) return { rowIndex: found, rowKey };
  // It has got another key, or was taken back.
  return now.length < before.length ? undefined : { rowIndex, rowKey: now.at(rowIndex) };
}

/**
 * Whether the row that was found stood beside the one that is looked for, with the same key: a new item may wait with
 * that of a stored one.
 */
export function isTwin(
  { rowIndex, rowKey }: RowPlace,
  found: number,
  before: GridRows<string>,
  now: GridRows<string>,
): boolean {
  // Rows come and go at the top.
  const foundBefore = found + before.length - now.length;
  const wasElsewhere = foundBefore >= 0 && foundBefore !== rowIndex && before.at(foundBefore) === rowKey;
  return wasElsewhere && before.at(rowIndex) === rowKey;
}

/** Rows that are looked at to go on from one that is gone. Others may be gone with it. */
const REACH = 100;

/** The index of the row that came after one that is gone, or where that one was. */
function findNextRow(
  rowIndex: number,
  before: GridRows<string> | undefined,
  now: GridRows<string> | undefined,
): number {
  for (let next = rowIndex + 1; next <= rowIndex + REACH; next++) {
    const rowKey = before?.at(next);
    if (rowKey === undefined) break;
    for (let distance = 0; distance <= REACH; distance++) {
      if (now?.at(next + distance) === rowKey) return next + distance;
      if (distance <= next && now?.at(next - distance) === rowKey) return next - distance;
    }
  }
  return rowIndex;
}
