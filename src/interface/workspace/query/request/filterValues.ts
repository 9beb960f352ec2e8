import type { AttributeDefinition } from '../../../../shared/protocol/tables';
import { formatCount } from '../../../../shared/text/countOf';
import {
  coerceNumber,
  DynamoValueError,
  displayValue,
  type LosslessValue,
  parseLosslessJson,
  toLosslessValue,
} from '../../../../shared/values';
import type { FilterExpression } from '../../types';
import { isSizeOperator } from '../operators';
import { hasTemplateParameters } from '../parameters/substituteParameters';

const MAX_LIST_VALUES = 100;

/** What the row compares with. The text is one of its operands, by default the first. */
export function filterValueOf(row: FilterExpression, text = row.attributeValue): LosslessValue {
  if (row.operator === 'Type Is') return text;
  if (isSizeOperator(row.operator)) return sizeValue(text);
  switch (row.attributeType) {
    case 'Binary':
      return binaryValue(text);
    case 'Boolean':
      return booleanValue(text);
    case 'Number':
      return numberValue(text);
    case 'Null':
      return null;
    default:
      return text;
  }
}

/** The value of a key attribute, whose type the table knows. */
export function keyValueOf(text: string, definition: AttributeDefinition | undefined): LosslessValue {
  if (definition?.AttributeType === 'N') return numberValue(text);
  if (definition?.AttributeType !== 'B') return text;
  if (text.trim() === '') throw new DynamoValueError('Binary key values cannot be empty.');
  return binaryValue(text);
}

/** The members of a JSON array or of a list with commas, up to 100; an empty text when there are none. */
export function parseValueList(text: string): string[] {
  const members = readMembers(text).slice(0, MAX_LIST_VALUES);
  return members.length > 0 ? members : [''];
}

/** The list that a row compares with. Without the values that are too many, the row would find other items. */
export function listValuesOf({ attributeName, attributeValue }: FilterExpression): string[] {
  const { length } = readMembers(attributeValue);
  if (length <= MAX_LIST_VALUES) return parseValueList(attributeValue);
  const count = formatCount(length);
  throw new DynamoValueError(
    `A filter takes up to ${MAX_LIST_VALUES} values, and "${attributeName}" has ${count}. Share them among several filters.`,
  );
}

function readMembers(text: string): string[] {
  return readList(text)
    .map(member => displayValue(member).trim())
    .filter(member => member !== '');
}

function readList(text: string): unknown[] {
  try {
    const value = parseLosslessJson(text);
    if (Array.isArray(value)) return value;
    // A single "1.10" may be the name of a version: as a number it would lose its end.
    return [typeof value === 'string' ? value : text];
  } catch {
    return readQuoted(text) ?? text.split(',');
  }
}

/** Members with quotes may hold commas; nothing when these are no such list. */
function readQuoted(text: string): unknown[] | undefined {
  if (!text.includes('"')) return undefined;
  try {
    return parseLosslessJson(`[${text}]`) as unknown[];
  } catch {
    return undefined;
  }
}

/** A text that is no number stays a text; a parameter has its type already, and its value later. */
function numberValue(text: string): LosslessValue {
  return coerceNumber(text) ?? (hasTemplateParameters(text) ? { $number: text } : text);
}

function sizeValue(text: string): LosslessValue {
  const size = text.trim() === '' ? 0 : numberValue(text);
  if (typeof size === 'string') throw new DynamoValueError('A size must be a number.');
  return size;
}

function booleanValue(text: string): boolean {
  if (hasTemplateParameters(text)) {
    throw new DynamoValueError(`Write true or false in place of ${text}: only Simple filters have such parameters.`);
  }
  return text.toLowerCase() === 'true';
}

function binaryValue(text: string): LosslessValue {
  const value = { $binary: text };
  return hasTemplateParameters(text) ? value : toLosslessValue(value)!;
}
