import { isNumberTag } from '../../../shared/values';
import { cellOf } from './rows';
import type { DesignerAttributeValue, DesignerRow } from './types';

/** A value as one text, by which cells are sorted, grouped and compared; empty for nothing. */
export function valueText(value: unknown): string {
  if (value === undefined || value === null) return '';
  if (typeof value === 'string') return value;
  if (typeof value !== 'object') return String(value);
  return isNumberTag(value) ? value.$number : JSON.stringify(value);
}

export function cellText(cell: DesignerAttributeValue | undefined): string {
  return valueText(cell?.value);
}

export function compareTexts(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

export function compareRowsBy(attribute: string): (a: DesignerRow, b: DesignerRow) => number {
  return (a, b) => compareTexts(cellText(cellOf(a, attribute)), cellText(cellOf(b, attribute)));
}

/** Rows of the same text keep their order. */
export function sortRowsBy(rows: readonly DesignerRow[], attribute: string): readonly DesignerRow[] {
  const compare = compareRowsBy(attribute);
  const isSorted = rows.every((row, index) => index === 0 || compare(rows[index - 1]!, row) <= 0);
  return isSorted ? rows : rows.toSorted(compare);
}
