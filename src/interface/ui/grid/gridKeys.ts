import type { CellPosition } from './types';

type PressedKey = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey'>;

interface GridSize {
  rowCount: number;
  columnCount: number;
  /** Rows that can be seen at once. */
  pageSize: number;
}

/** The cell that the key leads to; nothing when it has no meaning for movement. */
export function cellAfterKey(
  { key, ctrlKey, metaKey, altKey }: PressedKey,
  { rowIndex, columnIndex }: CellPosition,
  { rowCount, columnCount, pageSize }: GridSize,
): CellPosition | undefined {
  const isFar = ctrlKey || metaKey;
  // They belong to the page's history and to its tabs.
  if (altKey || (isFar && key.startsWith('Page'))) return undefined;
  const at = (row: number, column: number): CellPosition => ({
    rowIndex: Math.max(0, Math.min(rowCount - 1, row)),
    columnIndex: Math.max(0, Math.min(columnCount - 1, column)),
  });
  switch (key) {
    case 'ArrowUp':
      return at(isFar ? 0 : rowIndex - 1, columnIndex);
    case 'ArrowDown':
      return at(isFar ? rowCount : rowIndex + 1, columnIndex);
    case 'ArrowLeft':
      return at(rowIndex, isFar ? 0 : columnIndex - 1);
    case 'ArrowRight':
      return at(rowIndex, isFar ? columnCount : columnIndex + 1);
    case 'PageUp':
      return at(rowIndex - pageSize, columnIndex);
    case 'PageDown':
      return at(rowIndex + pageSize, columnIndex);
    case 'Home':
      return at(isFar ? 0 : rowIndex, 0);
    case 'End':
      return at(isFar ? rowCount : rowIndex, columnCount);
    default:
      return undefined;
  }
}

/** Whether the key pastes or ends a text for which no cell is open. */
export function endsLostText({ key, ctrlKey, metaKey }: PressedKey, letterCount: number): boolean {
  if (ctrlKey || metaKey) return key === 'v';
  // A single letter may be a slip, unless it is ended like a value.
  if (['Enter', 'Tab'].includes(key)) return letterCount > 0;
  return letterCount > 1 && ['ArrowDown', 'ArrowUp'].includes(key);
}
