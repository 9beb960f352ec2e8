import { BOX_GAP, type ColumnWidths } from './columnWidths';
import type { HorizontalPart } from './types';

interface VisibleBoxes {
  /** Those that are drawn, each with the room of the ones left out before it, in pixels. */
  readonly boxes: readonly { readonly name: string; readonly room: number }[];
  /** Of those left out after the last one. */
  readonly rest: number;
}

/** An item may have many attributes, of which few are in view. The one with the focus is drawn, and where Tab leads. */
export function visibleBoxes(
  names: readonly string[],
  { widths, part, focused }: { widths: ColumnWidths; part: HorizontalPart; focused: string | undefined },
): VisibleBoxes {
  const boxes: { name: string; room: number }[] = [];
  const focusedIndex = focused === undefined ? Number.NaN : names.indexOf(focused);
  let left = 0;
  let room = 0;
  for (const [index, name] of names.entries()) {
    const right = left + (widths[name] ?? 0) + BOX_GAP;
    if ((left < part.right && right > part.left) || Math.abs(index - focusedIndex) < 2) {
      boxes.push({ name, room });
      room = 0;
    } else {
      room += right - left;
    }
    left = right;
  }
  return { boxes, rest: room };
}
