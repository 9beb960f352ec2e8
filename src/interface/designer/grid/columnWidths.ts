import { shownText } from '../cells/shownText';
import { cellsOf, type DesignerRow } from '../model';
import { otherCellsOf } from './otherCellsOf';

/** In pixels. */
export const MIN_COLUMN_WIDTH = 128;
const MAX_WIDTH = 320;
const STEP = 16;
const CHARACTER = 7.2;
/** The type, the edges of the field, and for headings their buttons. */
const FRAME = 56;

/** Enough to see how long the values of an attribute are. */
const SAMPLE_SIZE = 100;

export type ColumnWidths = Readonly<Record<string, number>>;

/** A width for every attribute that fits its first values. */
export function columnWidths(rows: readonly DesignerRow[], attributes: readonly string[]): ColumnWidths {
  const lengths = new Map(attributes.map(name => [name, name.length]));
  for (const row of rows.slice(0, SAMPLE_SIZE)) {
    for (const [name, cell] of cellsOf(row)) {
      lengths.set(name, Math.max(lengths.get(name) ?? 0, shownText(cell, row).length));
    }
  }
  return Object.fromEntries([...lengths].map(([name, length]) => [name, widthOf(length)]));
}

function widthOf(length: number): number {
  const width = Math.ceil((length * CHARACTER + FRAME) / STEP) * STEP;
  return Math.min(MAX_WIDTH, Math.max(MIN_COLUMN_WIDTH, width));
}

/** Between the boxes of an item. */
export const BOX_GAP = 2;
/** Room for the field that names a new attribute. */
const NEW_ATTRIBUTE = 200;

/** The room that the item with the most boxes needs. */
export function boxesWidth(rows: readonly DesignerRow[], attributes: readonly string[], widths: ColumnWidths): number {
  const names = new Set(attributes);
  const widest = rows.reduce((width, row) => {
    const boxes = otherCellsOf(row, names).reduce((sum, [name]) => sum + (widths[name] ?? 0) + BOX_GAP, 0);
    return Math.max(width, boxes);
  }, 0);
  return widest + NEW_ATTRIBUTE;
}
