import { base64ToBytes, isBinaryData, isBinaryTag, isMapTag, isNumberTag, isSetTag } from '../../../../shared/values';

const MAX_DIGITS = 38;
/** DynamoDB adds them to every list and map, and one more for each of its members. */
const CONTAINER_BYTES = 3;
const encoder = new TextEncoder();

/** What DynamoDB counts for an item. Fails when a part of it cannot be stored. */
export function itemSizeBytes(item: object): number {
  return sum(Object.entries(item).map(([name, value]) => textBytes(name) + valueSizeBytes(value)));
}

function valueSizeBytes(value: unknown): number {
  if (typeof value === 'string') return textBytes(value);
  if (typeof value === 'number' || typeof value === 'bigint') return numberSizeBytes(String(value));
  if (typeof value === 'boolean' || value === null) return 1;
  if (typeof value !== 'object') throw new TypeError(`Unknown Type: ${value}`);
  if (Array.isArray(value)) return CONTAINER_BYTES + value.length + sum(value.map(valueSizeBytes));
  if (isBinaryData(value)) return value.byteLength;
  if (isNumberTag(value)) return numberSizeBytes(value.$number);
  if (isBinaryTag(value)) return base64ToBytes(value.$binary).length;
  if (isSetTag(value)) return sum(value.$set.map(valueSizeBytes));
  const members = isMapTag(value) ? value.$map : value;
  return CONTAINER_BYTES + Object.keys(members).length + itemSizeBytes(members);
}

/** Two digits share a byte; zeros at either end take none. */
export function numberSizeBytes(text: string): number {
  const digits = text
    .trim()
    .replace(/e[+-]?\d+$/i, '')
    .replace(/^[+-]/, '')
    .replace('.', '')
    .replace(/^0+/, '')
    .replace(/0+$/, '');
  return Math.ceil(Math.min(digits.length, MAX_DIGITS) / 2) + 1;
}

function textBytes(text: string): number {
  return encoder.encode(text).length;
}

function sum(sizes: number[]): number {
  return sizes.reduce((total, size) => total + size, 0);
}
