import { bytesToBase64, checkedBase64, isBinaryData } from './binary';
import { DynamoValueError } from './DynamoValueError';
import { isRecord } from './isRecord';
import { parseNumber } from './numbers';
import { NUMBER_PATTERN, needsMapWrapper, onlyMemberOf } from './tags';
import type { BinaryTag, Item, LosslessValue } from './types';

/** A value as DynamoDB's own interface spells it: one member, named after the type. */
export type AttributeValue =
  | { S: string }
  | { N: string }
  | { B: Uint8Array }
  | { BOOL: boolean }
  | { NULL: true }
  | { SS: string[] }
  | { NS: string[] }
  | { BS: Uint8Array[] }
  | { L: AttributeValue[] }
  | { M: AttributeMap };

/** An item or a key as DynamoDB's own interface spells it. */
export type AttributeMap = { [name: string]: AttributeValue };

const isText = (value: unknown) => typeof value === 'string';
const isTextOrBytes = (value: unknown) => isText(value) || isBinaryData(value);
const isListOf = (accepts: (member: unknown) => boolean) => (value: unknown) =>
  Array.isArray(value) && value.every(accepts);

const ACCEPTED_CONTENT: { [type: string]: (content: unknown) => boolean } = {
  S: isText,
  N: content => typeof content === 'string' && NUMBER_PATTERN.test(content.trim()),
  B: isTextOrBytes,
  BOOL: content => typeof content === 'boolean',
  NULL: content => content === true,
  SS: isListOf(isText),
  NS: isListOf(member => typeof member === 'string' && NUMBER_PATTERN.test(member)),
  BS: isListOf(isTextOrBytes),
  L: Array.isArray,
  M: isRecord,
};

/** Whether a value is exactly one typed DynamoDB value. Values inside it are not examined. */
export function isAttributeValue(value: unknown): boolean {
  if (!isRecord(value) || isBinaryData(value)) return false;
  const type = onlyMemberOf(value);
  return type !== undefined && Object.hasOwn(ACCEPTED_CONTENT, type) && ACCEPTED_CONTENT[type]!(value[type]);
}

/** The value that one of DynamoDB's typed values stands for. */
export function decodeAttributeValue(attributeValue: unknown): LosslessValue {
  if (typeof attributeValue !== 'object' || attributeValue === null) throw expectedAttributeValue();
  const content = attributeValue as { [type: string]: unknown };
  if (content.S !== undefined) return String(content.S);
  if (content.N !== undefined) return parseNumber(String(content.N));
  if (content.BOOL !== undefined) return Boolean(content.BOOL);
  if (content.NULL !== undefined) return null;
  if (content.B !== undefined) return decodeBinary(content.B);
  if (content.SS !== undefined) return { $set: listOf(content.SS).map(String) };
  if (content.NS !== undefined) return { $set: listOf(content.NS).map(member => parseNumber(String(member))) };
  if (content.BS !== undefined) return { $set: listOf(content.BS).map(decodeBinary) };
  if (content.L !== undefined) return listOf(content.L).map(decodeAttributeValue);
  if (content.M !== undefined) {
    const map = itemFromAttributeValues(content.M);
    return needsMapWrapper(map) ? { $map: map } : map;
  }
  if (Array.isArray(content) || isBinaryData(content)) throw expectedAttributeValue();
  throw new DynamoValueError(`Unknown DynamoDB attribute value type: ${Object.keys(content).join(', ')}`);
}

function expectedAttributeValue(): DynamoValueError {
  return new DynamoValueError('Expected a DynamoDB attribute value.');
}

function listOf(content: unknown): unknown[] {
  if (!Array.isArray(content)) throw expectedAttributeValue();
  return content;
}

function decodeBinary(content: unknown): BinaryTag {
  return { $binary: typeof content === 'string' ? checkedBase64(content) : bytesToBase64(content) };
}

/** An item as DynamoDB hands it out, in the program's own form. */
export function itemFromAttributeValues(attributes: unknown): Item {
  if (!isRecord(attributes)) return {};
  // A copy by spreading is the fastest way to the same members, and has "__proto__" as a member like any other.
  const item = { ...attributes } as Item;
  for (const name in attributes) item[name] = decodeAttributeValue(attributes[name]);
  return item;
}
