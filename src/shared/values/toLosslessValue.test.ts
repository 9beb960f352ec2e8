/*
 * Runs the conversions against three kinds of expectations. The first table pairs a value with its
 * lossless form, including native objects, wrappers, current and older tags, and the effect of the
 * options. A test with frozen input then shows that conversion copies instead of writing. The last
 * table pairs calls with the exact message of the error they must raise, for reading as well as
 * for encoding and decoding.
 */
import { NumberValueImpl } from '@aws-sdk/util-dynamodb';
import { expect, test } from 'vitest';
import {
  attributeTypeOf,
  base64ToBytes,
  type ConversionOptions,
  DynamoValueError,
  decodeAttributeValue,
  encodeAttributeValue,
  normalizeItem,
  numberToText,
  toLosslessValue,
} from './index';

/**
 * The middle byte alone is "QQ==" and all three are "AEEA", so a reading that ignored the offset
 * or length of a view would show.
 */
const bytes = new Uint8Array([0, 65, 0]);

interface Reading {
  kind: string;
  value: unknown;
  expected: unknown;
  /**
   * Without options the defaults hold: older tags are read, dates become texts, and typed values
   * stay maps.
   */
  options?: ConversionOptions;
}

// 2n ** 60n is expected as a tag because a double of that size prints as 1152921504606847000.
// Among absent values, a map drops the member while a list puts null in its place, so that later
// positions do not shift. In the typed values, `{ S: 5 }` stays a map because its content is no
// text.
test.each<Reading>([
  { kind: 'a big integer', value: [5n, 2n ** 60n], expected: [5, { $number: '1152921504606846976' }] },
  { kind: 'a view over a part of a buffer', value: bytes.subarray(1, 2), expected: { $binary: 'QQ==' } },
  { kind: 'a raw buffer', value: bytes.buffer, expected: { $binary: 'AEEA' } },
  { kind: 'a date', value: new Date(0), expected: '1970-01-01T00:00:00.000Z' },
  { kind: "the language's own set", value: new Set(['a', 'b']), expected: { $set: ['a', 'b'] } },
  { kind: "the language's own map", value: new Map([['a', 1n]]), expected: { a: 1 } },
  { kind: 'a set wrapper', value: { wrapperName: 'Set', values: [1, 2], type: 'Number' }, expected: { $set: [1, 2] } },
  { kind: 'a number wrapper', value: { wrapperName: 'NumberValue', value: '1e3' }, expected: { $number: '1e3' } },
  { kind: 'an exact number of the SDK', value: NumberValueImpl.from('1e3'), expected: { $number: '1e3' } },
  { kind: 'a number tag that a double holds', value: { $number: ' 42 ' }, expected: 42 },
  { kind: 'blanks around base64', value: { $binary: ' QQ== ' }, expected: { $binary: 'QQ==' } },
  { kind: 'a map tag without need', value: { $map: { a: 1 } }, expected: { a: 1 } },
  { kind: 'a map tag with need', value: { $map: { $set: [1] } }, expected: { $map: { $set: [1] } } },
  { kind: 'absent values', value: { a: undefined, b: [undefined, 1], c: 2 }, expected: { b: [null, 1], c: 2 } },
  { kind: 'an old number tag', value: { $dynamodbNumber: 7 }, expected: 7 },
  { kind: 'an old set tag', value: { $dynamodbSet: { values: ['a'] } }, expected: { $set: ['a'] } },
  { kind: 'an old binary tag', value: { $binary: 'QQ==', $encoding: 'x' }, expected: { $binary: 'QQ==' } },
  {
    kind: 'old tags that are to be taken as maps',
    value: [{ $binary: 'QQ==', $encoding: 'x' }, { $dynamodbNumber: 7 }],
    options: { acceptLegacyTags: false },
    expected: [{ $map: { $binary: 'QQ==', $encoding: 'x' } }, { $map: { $dynamodbNumber: 7 } }],
  },
  {
    kind: 'typed values',
    value: { a: { S: 'x' }, b: { M: { c: { N: '1e3' } } }, d: { S: 5 } },
    options: { acceptDynamoJson: true },
    expected: { a: 'x', b: { c: { $number: '1e3' } }, d: { S: 5 } },
  },
])('reads $kind', ({ value, options, expected }) => {
  // The strict comparison tells a missing member from one that is undefined, which the case of
  // absent values depends on.
  expect(toLosslessValue(value, options)).toStrictEqual(expected);
});

test('leaves what it is given unchanged', () => {
  // Writing to a frozen object throws in module code. Freezing reaches one level only, so the
  // inner object, the list and the item are each frozen. The inner object appears twice, and both
  // places must be converted.
  const inner = Object.freeze({ gone: undefined, count: 5n, kept: 'x' });
  const item = Object.freeze({ inner, list: Object.freeze([1n, inner]), $number: 'a name like any other' });
  const converted = { count: 5, kept: 'x' };
  expect(normalizeItem(item)).toStrictEqual({
    inner: converted,
    list: [1, converted],
    $number: 'a name like any other',
  });
});

// Each call is wrapped in a function so that it throws inside the assertion and not while the
// table is built. The set with 10, "1e1" and a text is both repeating and mixed; the repetition is
// reported because the loop meets it before the types are compared.
test.each<[message: string, fail: () => unknown]>([
  ['"42" is not a valid DynamoDB number.', () => toLosslessValue({ $number: 42 })],
  ['" 0x10" is not a valid DynamoDB number.', () => decodeAttributeValue({ N: ' 0x10' })],
  ['NaN cannot be stored as a DynamoDB number.', () => toLosslessValue([Number.NaN])],
  ['-Infinity cannot be stored as a DynamoDB number.', () => numberToText(-Infinity)],
  ['Binary values must be valid base64 text.', () => toLosslessValue({ $binary: 'QQ' })],
  ['Binary values must be valid base64 text.', () => base64ToBytes('QQ=\n=')],
  ['Binary values must be base64 text.', () => toLosslessValue({ $binary: 1 })],
  ['Value is not binary data.', () => decodeAttributeValue({ B: 1 })],
  ['DynamoDB sets cannot be empty.', () => toLosslessValue(new Set())],
  ['Set members must all be strings, numbers, or binary values.', () => toLosslessValue({ $set: ['a', null] })],
  ['Set members must all be strings, all numbers, or all binary values.', () => toLosslessValue({ $set: [1, '1'] })],
  ['Set members must be unique.', () => toLosslessValue({ $set: ['a', 'a'] })],
  ['Set members must be unique.', () => attributeTypeOf({ $set: [10, { $number: '1e1' }, 'a'] })],
  ['A $set value must be an array.', () => toLosslessValue({ $set: 'a' })],
  ['A $map value must be an object.', () => toLosslessValue({ $map: [] })],
  ['A $dynamodbSet value needs a values array.', () => toLosslessValue({ $dynamodbSet: {} })],
  ['Dates cannot be stored directly.', () => normalizeItem({ a: new Date(0) }, { datesAsStrings: false })],
  ['Unsupported value type: function', () => toLosslessValue({ a: () => 1 })],
  ['An item must be an object.', () => normalizeItem(bytes)],
  ['undefined cannot be stored in DynamoDB.', () => encodeAttributeValue(undefined)],
  ['Expected a DynamoDB attribute value.', () => decodeAttributeValue([])],
  ['Unknown DynamoDB attribute value type: X, Y', () => decodeAttributeValue({ X: 1, Y: 2 })],
])('refuses with: %s', (message, fail) => {
  // Given an error object, `toThrow` wants the whole message to match; a plain string would accept
  // a part of it.
  expect(fail).toThrow(new DynamoValueError(message));
});
