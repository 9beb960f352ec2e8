import type { AttributeMap, AttributeValue } from './attributeValues';
import { base64ToBytes } from './binary';
import { DynamoValueError } from './DynamoValueError';
import { numberText } from './numbers';
import { setTypeOf } from './sets';
import { hasReservedName, isBinaryTag, isMapTag, isNumberTag, isSetTag } from './tags';
import { type ConversionOptions, toLosslessValue } from './toLosslessValue';
import type { BinaryTag, Item, LosslessValue, SetTag } from './types';

/** Any value as DynamoDB's own interface spells it. */
export function encodeAttributeValue(value: unknown, options?: ConversionOptions): AttributeValue {
  const lossless = toLosslessValue(value, options);
  if (lossless === undefined) throw new DynamoValueError('undefined cannot be stored in DynamoDB.');
  return encodeLossless(lossless);
}

function encodeLossless(value: LosslessValue): AttributeValue {
  if (value === null) return { NULL: true };
  if (typeof value === 'string') return { S: value };
  if (typeof value === 'number') return { N: String(value) };
  if (typeof value === 'boolean') return { BOOL: value };
  if (Array.isArray(value)) return { L: value.map(encodeLossless) };
  // Maps with reserved names are rare, and all other questions cost time.
  return (hasReservedName(value) ? encodeTag(value) : undefined) ?? { M: encodeMembers(value as Item) };
}

function encodeTag(value: object): AttributeValue | undefined {
  if (isNumberTag(value)) return { N: value.$number.trim() };
  if (isBinaryTag(value)) return { B: base64ToBytes(value.$binary) };
  if (isSetTag(value)) return encodeSet(value);
  return isMapTag(value) ? { M: encodeMembers(value.$map) } : undefined;
}

function encodeSet(tag: SetTag): AttributeValue {
  switch (setTypeOf(tag)) {
    case 'SS':
      return { SS: tag.$set as string[] };
    case 'NS':
      return { NS: tag.$set.map(member => numberText(member)!) };
    case 'BS':
      return { BS: (tag.$set as BinaryTag[]).map(member => base64ToBytes(member.$binary)) };
  }
}

/** The attributes of an item that is in the program's own form already. */
export function encodeMembers(item: Item): AttributeMap {
  // A copy by spreading is the fastest way to the same members, and has "__proto__" as a member like any other.
  const attributes = { ...item } as unknown as AttributeMap;
  for (const name in item) attributes[name] = encodeLossless(item[name]!);
  return attributes;
}
