import { decodeAttributeValue, isAttributeValue } from './attributeValues';
import { bytesToBase64, checkedBase64, isBinaryData } from './binary';
import { DynamoValueError } from './DynamoValueError';
import { isRecord } from './isRecord';
import { numberToText, parseNumber } from './numbers';
import { setTypeOf } from './sets';
import {
  hasReservedName,
  isLegacyBinaryTag,
  isNumberTag,
  isNumberWrapper,
  isPlain,
  isSetWrapper,
  needsMapWrapper,
  onlyMemberOf,
  type UnknownMembers,
} from './tags';
import type { BinaryTag, Item, LosslessValue, SetTag } from './types';

/** How a value is read, at every depth. */
export interface ConversionOptions {
  /** Also reads the tags of older versions. On unless it is switched off. */
  acceptLegacyTags?: boolean;
  /** Turns dates into ISO texts instead of refusing them. On unless it is switched off. */
  datesAsStrings?: boolean;
  /** Reads DynamoDB's own typed form, such as `{ "S": "text" }`, as the value it stands for. */
  acceptDynamoJson?: boolean;
}

const DEFAULTS: ConversionOptions = {};

/**
 * Any value as a value that can be stored and sent without loss; nothing stays nothing.
 * Parts that are lossless already are not copied: treat the result as read-only.
 */
export function toLosslessValue(value: unknown, options: ConversionOptions = DEFAULTS): LosslessValue | undefined {
  switch (typeof value) {
    case 'undefined':
    case 'string':
    case 'boolean':
      return value;
    case 'number':
      if (!Number.isFinite(value)) numberToText(value);
      return value;
    case 'bigint':
      return parseNumber(String(value));
    case 'object':
      if (value === null) return null;
      return Array.isArray(value) ? convertList(value, options) : convertObject(value as UnknownMembers, options);
    default:
      throw new DynamoValueError(`Unsupported value type: ${typeof value}`);
  }
}

function convertList(list: readonly unknown[], options: ConversionOptions): LosslessValue[] {
  let converted = list as LosslessValue[];
  for (let index = 0; index < list.length; index++) {
    const element = toLosslessValue(list[index], options) ?? null;
    if (element === list[index]) continue;
    if (converted === list) converted = converted.slice();
    converted[index] = element;
  }
  return converted;
}

function convertObject(value: UnknownMembers, options: ConversionOptions): LosslessValue {
  if (!isPlain(value) || hasReservedName(value)) {
    const converted = convertInstance(value, options) ?? convertTag(value, options);
    if (converted !== undefined) return converted;
  }
  if (options.acceptDynamoJson && isAttributeValue(value)) return decodeAttributeValue(value);
  return toMap(value, options);
}

/** The language's own kinds of objects; nothing for all others, whose members count. */
function convertInstance(value: UnknownMembers, options: ConversionOptions): LosslessValue | undefined {
  if (isBinaryData(value)) return { $binary: bytesToBase64(value) };
  if (value instanceof Date) {
    if (options.datesAsStrings === false) throw new DynamoValueError('Dates cannot be stored directly.');
    return value.toISOString();
  }
  if (value instanceof Set) return toSetTag([...value], options);
  if (value instanceof Map) return toMap(Object.fromEntries(value), options);
  // A number of the AWS library that keeps its text.
  if (typeof value.toAttributeValue === 'function') return decodeAttributeValue(value.toAttributeValue());
  return undefined;
}

/** What a tag or a wrapper of the AWS libraries stands for; nothing when the object is a map after all. */
function convertTag(value: UnknownMembers, options: ConversionOptions): LosslessValue | undefined {
  if (isSetWrapper(value)) return toSetTag(value.values, options);
  if (isNumberWrapper(value)) return parseNumber(value.value);
  switch (onlyMemberOf(value)) {
    case '$number':
      if (!isNumberTag(value)) throw new DynamoValueError(`"${String(value.$number)}" is not a valid DynamoDB number.`);
      return parseNumber(value.$number);
    case '$binary':
      return toBinaryTag(value.$binary);
    case '$set':
      if (!Array.isArray(value.$set)) throw new DynamoValueError('A $set value must be an array.');
      return toSetTag(value.$set, options);
    case '$map':
      if (!isRecord(value.$map)) throw new DynamoValueError('A $map value must be an object.');
      return toMap(value.$map, options);
    default:
      return options.acceptLegacyTags === false ? undefined : convertLegacyTag(value, options);
  }
}

function convertLegacyTag(value: UnknownMembers, options: ConversionOptions): LosslessValue | undefined {
  if (isLegacyBinaryTag(value)) return toBinaryTag(value.$binary);
  const name = onlyMemberOf(value);
  if (name === '$dynamodbNumber') return parseNumber(String(value.$dynamodbNumber));
  if (name !== '$dynamodbSet' || !isRecord(value.$dynamodbSet)) return undefined;
  const { values } = value.$dynamodbSet;
  if (!Array.isArray(values)) throw new DynamoValueError('A $dynamodbSet value needs a values array.');
  return toSetTag(values, options);
}

function toBinaryTag(content: unknown): BinaryTag {
  if (typeof content !== 'string') throw new DynamoValueError('Binary values must be base64 text.');
  return { $binary: checkedBase64(content) };
}

function toSetTag(members: readonly unknown[], options: ConversionOptions): SetTag {
  const tag = { $set: convertList(members, options) };
  setTypeOf(tag);
  return tag;
}

function toMap(members: UnknownMembers, options: ConversionOptions): LosslessValue {
  const map = convertMembers(members, options);
  return needsMapWrapper(map) ? { $map: map } : map;
}

/** The members of an item or a map; those without a value are left out. */
export function convertMembers(members: UnknownMembers, options: ConversionOptions): Item {
  const source = isPlain(members) ? members : { ...members };
  let converted = source as Item;
  for (const name in source) {
    const value = toLosslessValue(source[name], options);
    if (value === undefined) {
      // Unlike `delete`, this leaves an object that is fast to read.
      const { [name]: _left, ...others } = converted;
      converted = others;
    } else if (value !== source[name]) {
      // A copy by spreading has "__proto__" as a member like any other, so that writing to it is safe.
      if (converted === source) converted = { ...converted };
      converted[name] = value;
    }
  }
  return converted;
}
