import { canonicalNumber, NUMBER_PATTERN } from '../../../shared/values';

/** Numbers and texts that are nothing but a number, also such as "0x1f" and "Infinity". */
export function isNumericValue(value: unknown): value is number | string {
  if (typeof value === 'number') return true;
  return typeof value === 'string' && value.trim() !== '' && !Number.isNaN(Number(value));
}

/** The number that a text stands for. One with more digits than a double can hold stays text. */
export function toDesignerNumber(value: number | string): number | string {
  if (typeof value === 'number') return value;
  const text = value.trim();
  const double = Number(text);
  if (!NUMBER_PATTERN.test(text)) return double;
  return Number.isFinite(double) && canonicalNumber(double) === canonicalNumber({ $number: text }) ? double : text;
}
