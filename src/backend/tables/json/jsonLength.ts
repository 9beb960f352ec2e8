import type { Item, LosslessValue } from '../../../shared/values';
import { isPlainText } from './isPlainText';
import { countDigits, decimalsOf, digitsOf } from './shortDecimals';

/** The length of a value's compact JSON text, in half the time that it takes to write the text. */
export function jsonLength(value: LosslessValue): number {
  if (typeof value === 'string') return textLength(value);
  if (typeof value === 'number') return numberLength(value);
  if (value === null || typeof value !== 'object') return String(value).length;
  // Every member brings a comma, except for one, and the brackets take two.
  let length = 1;
  if (Array.isArray(value)) {
    for (const element of value) length += jsonLength(element) + 1;
  } else {
    for (const name in value) length += textLength(name) + 1 + jsonLength((value as Item)[name]!) + 1;
  }
  return Math.max(length, 2);
}

function textLength(text: string): number {
  return isPlainText(text) ? text.length + 2 : JSON.stringify(text).length;
}

function numberLength(value: number): number {
  const size = Math.abs(value);
  const decimals = decimalsOf(size);
  if (decimals < 0) return String(value).length;
  return countDigits(digitsOf(size, decimals), decimals) + (decimals > 0 ? 1 : 0) + (value < 0 ? 1 : 0);
}
