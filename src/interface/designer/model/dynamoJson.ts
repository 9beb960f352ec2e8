/*
 * Translates between the cells of the designer and the JSON notation in which DynamoDB names the
 * type of each value. Reading goes from an item through its attributes into nested maps and lists;
 * writing goes from a row through a filter to the cells and then into their parts. A cell has a
 * type beside its value, but a part of a map or list has none, so nested parts are typed by their
 * JavaScript value alone. Reading refuses unknown types with an error, while writing a row leaves
 * out cells that DynamoDB would not take.
 */
import { isNumberTag } from '../../../shared/values';
import { isRecord } from '../../../shared/values/isRecord';
import { attributeTypeOfCode, DYNAMO_TYPE_CODES, normalizeAttributeType } from './attributeTypes';
import { valueText } from './cellText';
import { isNumericValue, toDesignerNumber } from './numbers';
import { cellsOf, internalNameText, isInternalName } from './rows';
import type { Cells, DesignerAttributeValue, DesignerRow } from './types';

/** A value as DynamoDB writes it in JSON, such as {"N": "12"}. Its only member names the type. */
export type DynamoJson = Readonly<Record<string, unknown>>;
export type DynamoJsonItem = Readonly<Record<string, DynamoJson>>;

/** Numbers that a double would change stay text; inside maps and lists they are tagged, as texts stand there too. */
export function fromDynamoJson(attributeValue: unknown): unknown {
  // Takes the first member as code and payload. Something that is no record has no code and is
  // returned as it is by the default case.
  const [code, payload] = isRecord(attributeValue) ? (Object.entries(attributeValue)[0] ?? []) : ['', attributeValue];
  switch (code) {
    case 'N':
      return numberOf(payload);
    case 'BOOL':
      return Boolean(payload);
    case 'NULL':
      return null;
    case 'SS':
    case 'BS':
      // Copied, so that the cell does not share its array with the input.
      return [...listOf(payload)];
    case 'NS':
      return listOf(payload).map(numberOf);
    case 'L':
      return listOf(payload).map(nestedValue);
    case 'M':
      return Object.fromEntries(
        Object.entries(isRecord(payload) ? payload : {}).map(([name, value]) => [name, nestedValue(value)]),
      );
    default:
      // Text and binary values need no change: base64 stays text in the designer.
      return payload;
  }
}

function numberOf(payload: unknown): unknown {
  // A payload that is not numeric is kept, not turned into NaN.
  return isNumericValue(payload) ? toDesignerNumber(payload) : payload;
}

/**
 * The tag is needed for the way back. {"N": "12"} becomes the number 12, but a number kept as text
 * would be written as {"S": ...} by toDynamoJson. As {$number: ...} it is written as N again.
 */
function nestedValue(attributeValue: unknown): unknown {
  const value = fromDynamoJson(attributeValue);
  const isLongNumber = typeof value === 'string' && isRecord(attributeValue) && Object.hasOwn(attributeValue, 'N');
  return isLongNumber && isNumericValue(value) ? { $number: value } : value;
}

function listOf(payload: unknown): readonly unknown[] {
  // A payload of the wrong shape is treated as an empty list, so the callers can map it without a
  // check.
  return Array.isArray(payload) ? payload : [];
}

export function attributeValueFromDynamoJson(attributeValue: DynamoJson): DesignerAttributeValue {
  return { type: attributeTypeOfCode(typeCodeOf(attributeValue)), value: fromDynamoJson(attributeValue) };
}

export function typeCodeOf(attributeValue: unknown): string | undefined {
  return isRecord(attributeValue) ? Object.keys(attributeValue)[0] : undefined;
}

/** Fails with a sentence on a type that DynamoDB does not know, and on a name that no attribute of a row can have. */
export function rowFromDynamoJson(item: DynamoJsonItem): Cells {
  // The first bad attribute ends the whole conversion, so no row arrives with attributes missing.
  return Object.fromEntries(
    Object.entries(item).map(([name, value]) => {
      if (isInternalName(name)) throw new Error(internalNameText(name));
      const code = typeCodeOf(value);
      // Checked before the conversion, because attributeTypeOfCode would quietly take an unknown
      // code for a string. The code is undefined when the value is no record or has no members.
      if (code === undefined || !DYNAMO_TYPE_CODES.has(code)) {
        throw new Error(`Unsupported DynamoDB type "${code}" on attribute "${name}".`);
      }
      return [name, attributeValueFromDynamoJson(value)];
    }),
  );
}

/** The value of a map or list, or a part of one. */
export function toDynamoJson(value: unknown): DynamoJson {
  if (value === undefined || value === null) return { NULL: true };
  if (typeof value === 'boolean') return { BOOL: value };
  if (typeof value === 'number') return { N: String(value) };
  // Has to come before the test for records, or the tag would be written as a map with a member
  // named $number.
  if (isNumberTag(value)) return { N: value.$number.trim() };
  if (Array.isArray(value)) return { L: value.map(toDynamoJson) };
  if (isRecord(value)) {
    return { M: Object.fromEntries(Object.entries(value).map(([name, member]) => [name, toDynamoJson(member)])) };
  }
  return { S: String(value) };
}

/** Whether DynamoDB would take what the cell holds. */
export function isCellExportable(cell: unknown): cell is DesignerAttributeValue {
  if (!isRecord(cell)) return false;
  const { type, value, template } = cell;
  // A template makes text, so the type and the value of the cell no longer matter.
  if (template) return true;
  switch (normalizeAttributeType(type)) {
    case 'number':
      // Very large numbers are refused too: Number("1e999") is Infinity.
      return isNumericValue(value) && Number.isFinite(Number(value));
    case 'stringSet':
    case 'numberSet':
    case 'binarySet':
      // DynamoDB has no empty sets. Empty lists and maps are allowed and pass by the default case.
      return Array.isArray(value) && value.length > 0;
    default:
      return true;
  }
}

export function cellToAttributeValue({ type, value, template }: DesignerAttributeValue): DynamoJson {
  // A template gives text.
  if (template) return { S: valueText(value) };
  // Here the type of the cell decides, not its value: the array ["a"] becomes SS in a string set
  // but L in a list.
  switch (normalizeAttributeType(type)) {
    case 'boolean':
      return { BOOL: value === true || value === 'true' };
    case 'number':
      return { N: numberText(value) };
    case 'null':
      return { NULL: true };
    case 'map':
      // A map without a value is written as an empty one. Handing null to toDynamoJson would
      // change the type to NULL.
      return typeof value === 'object' && value !== null ? toDynamoJson(value) : { M: {} };
    case 'list':
      return { L: listOf(value).map(toDynamoJson) };
    case 'stringSet':
      return { SS: listOf(value).map(String) };
    case 'numberSet':
      return { NS: listOf(value).map(numberText) };
    case 'binarySet':
      return { BS: listOf(value).map(String) };
    case 'binary':
      return { B: valueText(value) };
    default:
      return { S: valueText(value) };
  }
}

function numberText(value: unknown): string {
  // Null and blank text become "0", since N has to hold a number.
  if (value === null || (typeof value === 'string' && value.trim() === '')) return '0';
  return isNumericValue(value) ? String(toDesignerNumber(value)) : valueText(value);
}

/** The attributes of a row that hold something, as DynamoDB would take them. */
export function rowToItem(
  row: DesignerRow,
  includedNames: readonly string[],
  excludedNames: readonly string[] = [],
): DynamoJsonItem {
  // Exclusion wins when a name is in both lists. The order of the attributes is that of the row,
  // not of the included names.
  const taken = cellsOf(row).filter(
    ([name, cell]) =>
      includedNames.includes(name) && !excludedNames.includes(name) && isCellExportable(cell) && isFilled(cell),
  );
  return Object.fromEntries(taken.map(([name, cell]) => [name, cellToAttributeValue(cell)]));
}

/**
 * Types that are written even when the cell has no value: null never has one, and a map without
 * one becomes {"M": {}}. The other types are left out of the item in that case. Numbers must still
 * pass isCellExportable.
 */
const WITHOUT_VALUE: ReadonlySet<string> = new Set(['boolean', 'null', 'number', 'map', 'list']);

function isFilled({ type, value, template }: DesignerAttributeValue): boolean {
  // Compared one by one because false and 0 are real values and must not count as empty.
  const isEmpty = value === undefined || value === null || value === '';
  return Boolean(template) || !isEmpty || WITHOUT_VALUE.has(normalizeAttributeType(type));
}
