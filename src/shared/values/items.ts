import type { AttributeMap } from './attributeValues';
import { isBinaryData } from './binary';
import { DynamoValueError } from './DynamoValueError';
import { encodeMembers } from './encodeAttributeValue';
import { isRecord } from './isRecord';
import { type SetType, setTypeOf } from './sets';
import { isBinaryTag, isNumberTag, isSetTag } from './tags';
import { type ConversionOptions, convertMembers, toLosslessValue } from './toLosslessValue';
import type { Item } from './types';

/**
 * An item in the program's own form. The item itself is never read as a tag: an attribute may be named "$number".
 * Parts that are in that form already are not copied: treat the result as read-only.
 */
export function normalizeItem(item: unknown, options: ConversionOptions = {}): Item {
  if (!isRecord(item) || isBinaryData(item)) throw new DynamoValueError('An item must be an object.');
  return convertMembers(item, options);
}

/** An item or a key as DynamoDB's own interface spells it. */
export function itemToAttributeValues(item: unknown, options?: ConversionOptions): AttributeMap {
  return encodeMembers(normalizeItem(item, options));
}

export type AttributeType = 'S' | 'N' | 'B' | 'BOOL' | 'NULL' | 'L' | 'M' | SetType;

/** DynamoDB's name for the type that a value would be stored as. */
export function attributeTypeOf(value: unknown): AttributeType {
  const lossless = toLosslessValue(value);
  if (lossless === undefined || lossless === null) return 'NULL';
  if (typeof lossless === 'string') return 'S';
  if (typeof lossless === 'boolean') return 'BOOL';
  if (typeof lossless === 'number' || isNumberTag(lossless)) return 'N';
  if (Array.isArray(lossless)) return 'L';
  if (isBinaryTag(lossless)) return 'B';
  return isSetTag(lossless) ? setTypeOf(lossless) : 'M';
}
