import type { ImportColumnType } from '../../../../shared/protocol/transfer';
import { isNumberTag, type LosslessValue, numberText, parseNumber } from '../../../../shared/values';

/** No cell shows more, and a value may have 400 KB. */
const MAX_LENGTH = 1_000;

/** A value of the file as its cell shows it. */
export function previewText(value: LosslessValue | undefined, type: ImportColumnType): string {
  if (value === undefined) return '';
  // The file may have 007, which is 7 as a number.
  if (isNumberTag(value)) return type === 'number' ? numberText(parseNumber(value.$number))! : value.$number;
  const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
  return text.slice(0, MAX_LENGTH);
}
