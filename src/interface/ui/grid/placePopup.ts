import type { PlacedColumn } from './columnLayout';
import { ROW_HEIGHT, type View } from './gridWindow';

/** Room between the popup and the edge of the grid. */
const MARGIN = 8;

/** Under the cell, or over it where there is more room; always as far inside the grid as it fits. */
export function placePopup(
  view: View,
  { height, width }: Pick<DOMRect, 'height' | 'width'>,
  { column, isFrozen, rowIndex }: { column: Pick<PlacedColumn<never>, 'left'>; isFrozen: boolean; rowIndex: number },
): { left: number; top: number } {
  const cellLeft = column.left + (isFrozen ? view.left : 0);
  const lastLeft = view.left + view.width - width - MARGIN;
  const below = (rowIndex + 2) * ROW_HEIGHT;
  const above = (rowIndex + 1) * ROW_HEIGHT - height;
  const fitsBelow = below + height <= view.top + view.height;
  const fitsAbove = above >= view.top;
  return {
    left: Math.max(view.left + MARGIN, Math.min(cellLeft, lastLeft)),
    top: fitsBelow || !fitsAbove ? below : above,
  };
}
