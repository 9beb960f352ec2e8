/*
 * Turns typed text into a stored value through a table with one parser per type. Parsers throw an
 * Error when the text does not fit. Both set types share the splitting into members and the
 * removal of duplicates, and number sets pass each member through the parser for single numbers in
 * between.
 */
import { messageOf } from '../../../shared/text/causes';
import {
  displayValue,
  isBase64Text,
  type LosslessValue,
  NUMBER_PATTERN,
  parseLosslessJson,
  parseNumber,
  toLosslessValue,
  valueIdentity,
} from '../../../shared/values';
import type { UpdateValueType } from './valueTypes';

/** The value that the user typed. Fails with a sentence for the user when the text is none of that type. */
export function parseTypedValue(type: UpdateValueType, text = ''): LosslessValue {
  return parsers[type](text);
}

const parsers: Record<UpdateValueType, (text: string) => LosslessValue> = {
  // Kept as typed, spaces included: ' a ' stays ' a '.
  string: text => text,
  number: parseTypedNumber,
  boolean: parseBoolean,
  null: () => null,
  json: parseJsonValue,
  'string-set': text => ({ $set: distinctMembers(setMembersOf(text)) }),
  'number-set': text => ({ $set: distinctMembers(setMembersOf(text).map(parseTypedNumber)) }),
  binary: parseBinary,
};

function parseTypedNumber(text: string): LosslessValue {
  if (!NUMBER_PATTERN.test(text.trim())) throw new Error(`"${text}" is not a valid DynamoDB number.`);
  return parseNumber(text);
}

function parseBoolean(text: string): boolean {
  const word = text.trim().toLowerCase();
  if (word !== 'true' && word !== 'false') throw new Error(`"${text}" must be true or false.`);
  return word === 'true';
}

function parseJsonValue(text: string): LosslessValue {
  // Tagged input is accepted, so {"S": "x"} gives the text x, not a map.
  const value = toLosslessValue(parseJson(text), { acceptDynamoJson: true });
  if (value === undefined) throw new Error('JSON value cannot be undefined.');
  return value;
}

function parseJson(text: string): unknown {
  try {
    return parseLosslessJson(text);
  } catch (error) {
    throw new Error(`Invalid JSON: ${messageOf(error)}`);
  }
}

function parseBinary(text: string): LosslessValue {
  // Line breaks and spaces from wrapped base64 are dropped before the check: 'QU\nJD' becomes
  // QUJD.
  const base64 = text.replace(/\s/g, '');
  if (!isBase64Text(base64)) throw new Error('Binary values must be base64 text.');
  return { $binary: base64 };
}

/** The members as texts: of a JSON array, or between commas and line breaks. */
function setMembersOf(text: string): string[] {
  const trimmed = text.trim();
  // The array form allows members that contain commas: '["a, b", "c"]' has two members, while 'a,
  // b,\n a,, ' splits into a, b and a, its blanks dropped.
  if (!trimmed.startsWith('[')) {
    return trimmed
      .split(/[,\n]/)
      .map(member => member.trim())
      .filter(member => member !== '');
  }
  const members = parseLosslessJson(trimmed);
  if (!Array.isArray(members)) throw new Error('A set must be a JSON array or comma-separated values.');
  // Back to text, so that number sets check members of both forms the same way; lossless parsing
  // before it keeps the digits of 12345678901234567890.
  return members.map(displayValue);
}

/** DynamoDB refuses sets that are empty or hold a member twice. */
function distinctMembers(members: LosslessValue[]): LosslessValue[] {
  if (members.length === 0) throw new Error('A set needs at least one member.');
  // Keyed by value, not by spelling: 1, 2, 1.0 leaves 1 and 2. A repeated member keeps the place
  // of its first occurrence.
  return [...new Map(members.map(member => [valueIdentity(member), member])).values()];
}
