/*
 * Turns a value of an import file into the type that the user chose for its column, or throws why
 * it cannot. `convertImportRow` looks the type up in `COLUMN_TYPES`, parses a text as JSON where
 * `readsJson` asks for it, decodes the result and hands `convert` both the decoded value and the
 * one before decoding. The messages start in the middle of a sentence because the caller puts the
 * name of the attribute in front.
 */
import type { ImportColumnType } from '../../../../shared/protocol/transfer';
import {
  base64ToBytes,
  bytesToBase64,
  isBase64Text,
  isBinaryTag,
  isNumberTag,
  isSetTag,
  type LosslessValue,
  mapMembersOf,
  mapOf,
  NUMBER_PATTERN,
  numberText,
  parseNumber,
  setTypeOf,
} from '../../../../shared/values';

export interface ColumnType {
  /** Which texts are JSON in which the value is written. */
  readsJson: 'always' | 'in braces' | 'never';
  /** Gives the value as this type, or fails with what the user has to read behind the name of the attribute. */
  convert(value: LosslessValue | undefined, source: unknown): LosslessValue;
}

/** What becomes of a value when the user says what its column holds. */
export const COLUMN_TYPES: { readonly [Type in Exclude<ImportColumnType, 'exclude attribute'>]: ColumnType } = {
  number: { readsJson: 'in braces', convert: toNumber },
  boolean: { readsJson: 'in braces', convert: toBoolean },
  string: { readsJson: 'never', convert: toText },
  binary: { readsJson: 'in braces', convert: toBinary },
  'map (object)': { readsJson: 'always', convert: toMap },
  'list (array)': { readsJson: 'always', convert: toList },
  'set (array)': { readsJson: 'always', convert: toSet },
};

function toNumber(value: LosslessValue | undefined): LosslessValue {
  if (typeof value === 'number' || isNumberTag(value)) return value;
  // Whatever is neither number nor text becomes blank here, so `true` or a list fails with the
  // same message as an empty cell.
  const text = typeof value === 'string' ? value.trim() : '';
  if (text === '') throw new Error('must be a number.');
  if (!NUMBER_PATTERN.test(text)) throw new Error('is not a valid number.');
  // Digits that a JavaScript number cannot hold stay in a tag: `12345678901234567890` is stored
  // unchanged.
  return parseNumber(text);
}

function toBoolean(value: LosslessValue | undefined): LosslessValue {
  if (typeof value === 'boolean') return value;
  // `TRUE` and ` false ` are accepted, but numbers such as 1 and 0 are not.
  const text = typeof value === 'string' ? value.trim().toLowerCase() : '';
  if (text !== 'true' && text !== 'false') throw new Error('must be true or false.');
  return text === 'true';
}

/** Numbers keep the text that they have in the file: a postcode may begin with a zero. */
function toText(value: LosslessValue | undefined, source: unknown): LosslessValue {
  if (typeof value === 'string') return value;
  if (value === undefined) throw new Error('cannot be converted to a string.');
  // Decoding makes 7 of `{"$number":"007"}`, so the source is asked first and gives `007`. What is
  // no number at all is written as JSON, `[1,2]` for example.
  const number = isNumberTag(source) ? numberText(source) : numberText(value);
  return number ?? JSON.stringify(value);
}

function toBinary(value: LosslessValue | undefined): LosslessValue {
  if (isBinaryTag(value)) {
    if (value.$binary === '') throw new Error('cannot be empty binary data.');
    return value;
  }
  const text = typeof value === 'string' ? value.trim() : '';
  if (text === '') throw new Error('must be a non-empty base64 string.');
  // Encoding the bytes again finds texts with stray bits at the end: `AB==` decodes to one zero
  // byte, which is written `AA==`, so it is refused.
  const isValid = isBase64Text(text) && bytesToBase64(base64ToBytes(text)) === text;
  if (!isValid) throw new Error('must be valid base64.');
  return { $binary: text };
}

function toMap(value: LosslessValue | undefined): LosslessValue {
  const members = mapMembersOf(value);
  if (!members) throw new Error('must be a JSON object.');
  return mapOf(members);
}

function toList(value: LosslessValue | undefined): LosslessValue {
  // A set passes as a list too: `{"$set":["x"]}` becomes `["x"]`.
  const members = membersOf(value);
  if (!members) throw new Error('must be a JSON array.');
  return members;
}

function toSet(value: LosslessValue | undefined): LosslessValue {
  const members = membersOf(value);
  // DynamoDB has no empty sets, so an empty list fails like a value that is no list.
  if (!members?.length) throw new Error('must be a non-empty JSON array.');
  const set = { $set: members };
  try {
    // Called just for its failure, as with `[1, "1"]`, which mixes two types; the type itself is
    // not needed.
    setTypeOf(set);
  } catch (failure) {
    throw new Error(`is not a valid DynamoDB set: ${(failure as Error).message}`);
  }
  return set;
}

function membersOf(value: LosslessValue | undefined): LosslessValue[] | undefined {
  return Array.isArray(value) ? value : isSetTag(value) ? value.$set : undefined;
}
