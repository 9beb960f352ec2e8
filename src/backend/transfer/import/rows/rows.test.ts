/*
 * Checks what becomes of one row between reading and storing: its header, the conversion of its
 * values, its key and the type guessed for a column. The helper `convert` wraps one value as
 * attribute `a` of a row, so the tables can list type, input and outcome or message. Cells of
 * binary columns go through the real `readCsvCell` first, because the outcome depends on what the
 * reader makes of them.
 */
import { describe, expect, test } from 'vitest';
import type { ImportColumnType } from '../../../../shared/protocol/transfer';
import { readCsvCell } from '../reading/readCsvCell';
import { checkCsvHeader } from './checkCsvHeader';
import { convertImportRow, type ImportConversion } from './convertImportRow';
import { checkKeyAttributes, checkRowKeys, importItemKey, summarizeKey } from './importKeys';
import { inferImportColumnType } from './inferImportColumnType';

/**
 * Too long for a JavaScript number, so wherever it appears the digits must come through as text.
 */
const LONG = { $number: '12345678901234567890' };

function convert(value: unknown, type?: ImportColumnType, options: Partial<ImportConversion> = {}) {
  // Without a type the map is empty, and the value is decoded as it stands in the file.
  return convertImportRow({ a: value }, { types: new Map(type && [['a', type]]), ...options });
}

// The same tag `007` is stored as 7 when no type is chosen and as the text `007` in a string
// column. Null stays null under a chosen type as well.
test.each<[ImportColumnType | undefined, unknown, unknown]>([
  [undefined, { N: '5' }, 5],
  [undefined, { $number: '007' }, 7],
  [undefined, null, null],
  ['number', '{"N":"12"}', 12],
  ['number', ' 12345678901234567890 ', LONG],
  ['boolean', ' false ', false],
  ['boolean', 'TRUE', true],
  ['string', { $number: '007' }, '007'],
  ['string', LONG, LONG.$number],
  ['string', [1, 2], '[1,2]'],
  ['string', true, 'true'],
  ['string', null, null],
  ['binary', 'AA==', { $binary: 'AA==' }],
  ['map (object)', '{"M":{"n":{"N":"1"}}}', { n: 1 }],
  ['map (object)', '{"n":12345678901234567890}', { n: LONG }],
  ['list (array)', { $set: ['x'] }, ['x']],
  ['set (array)', '["x","y"]', { $set: ['x', 'y'] }],
])('as %s, %j is stored as %j', (type, value, expected) => {
  expect(convert(value, type)).toEqual({ a: expected });
});

// `{"N":` begins with a brace, so a number column reads it as JSON and fails there, before
// `toNumber` sees it. A list column reads every text as JSON, so a bare `x` fails the same way.
test.each<[ImportColumnType, unknown, string]>([
  ['number', '12x', 'is not a valid number.'],
  ['number', ' ', 'must be a number.'],
  ['number', '{"N":', 'must contain valid JSON.'],
  ['boolean', 'yes', 'must be true or false.'],
  ['boolean', ['true'], 'must be true or false.'],
  ['binary', 'AB==', 'must be valid base64.'],
  ['binary', '', 'must be a non-empty base64 string.'],
  ['binary', { $binary: '' }, 'cannot be empty binary data.'],
  ['map (object)', '[1]', 'must be a JSON object.'],
  ['map (object)', '{"$set":["x"]}', 'must be a JSON object.'],
  ['list (array)', 'x', 'must contain valid JSON.'],
  ['list (array)', '[{"a":1,"a":2}]', 'has "a" twice in the same object.'],
  ['set (array)', [], 'must be a non-empty JSON array.'],
  ['set (array)', [1, '1'], 'is not a valid DynamoDB set: Set members must all be strings'],
])('as %s, %j fails', (type, value, reason) => {
  // The expected text includes the prefix that `convertImportRow` adds to the message of the
  // converter.
  expect(() => convert(value, type)).toThrow(`Attribute "a" ${reason}`);
});

test.each(['1234', '0012', '12e5'])('the cell %s is base64 in a column of binary values', text => {
  // The reader takes each of these for a number, although four such characters are also complete
  // base64. With `isCsv` the written text is taken back from the number; without it `toBinary`
  // meets a number and finds no text.
  const cell = readCsvCell(text, false);
  expect(convert(cell, 'binary', { isCsv: true })).toEqual({ a: { $binary: text } });
  expect(() => convert(cell, 'binary')).toThrow('must be a non-empty base64 string.');
});

test('columns are left out when the user or the options say so, and no name is lost', () => {
  expect(convert('x', 'exclude attribute')).toEqual({});
  expect(convert('x', undefined, { allowedFields: new Set() })).toEqual({});
  // These are the ways in which a file can say that there is no value, two of them in DynamoDB's
  // spelling.
  for (const empty of [undefined, null, '', { S: '' }, { NULL: true }]) {
    expect(convert(empty, 'string', { skipEmptyValues: true })).toEqual({});
  }
  expect(convert(undefined, 'string', { keepEmptyStrings: true })).toEqual({ a: '' });
  // An empty text would be no number, so a missing value is still left out here.
  expect(convert(undefined, 'number', { keepEmptyStrings: true })).toEqual({});

  // `JSON.parse` makes `__proto__` a member like any other, which an object literal would not.
  // Leaving out `b` makes the converter rebuild the item, and the odd name has to survive that
  // step too.
  const row = JSON.parse('{"__proto__":{"N":"1"},"b":null}');
  const item = convertImportRow(row, { types: new Map(), skipEmptyValues: true });
  expect(Object.entries(item)).toEqual([['__proto__', 1]]);
  expect(() => convertImportRow([row], { types: new Map() })).toThrow('Each imported row must be an object.');
});

describe('keys', () => {
  const names = ['pk', 'sk'];

  test('a row needs the key of the table, in its types', () => {
    const types = new Map([
      ['pk', 'S'],
      ['sk', 'N'],
    ]);
    // This check runs before types are chosen, so a number passes for `pk` although the table
    // wants a text. `checkKeyAttributes` sees the converted item and refuses the same value.
    expect(checkRowKeys({ pk: 1, sk: { N: '2' } }, names)).toBeUndefined();
    expect(checkRowKeys({ pk: 'a', sk: { S: '' } }, names)).toContain('required key attribute "sk".');
    expect(() => checkKeyAttributes({ pk: 1, sk: 2 }, { names, types })).toThrow('"pk" must be a non-empty string.');
    expect(() => checkKeyAttributes({ pk: 'a' }, { names, types })).toThrow('Missing required key attribute "sk".');
    expect(() => checkKeyAttributes({ pk: 'a', sk: LONG }, { names, types })).not.toThrow();
  });

  test('equal keys are known by one text, and texts are no numbers', () => {
    const keyOf = (pk: Parameters<typeof importItemKey>[0][string]) => importItemKey({ pk, sk: 'x' }, names);
    // Keys are compared in canonical form, so `1e3` and 1000 are one key. The text `1000` differs
    // because the kind of value is part of the key text.
    expect(keyOf({ $number: '1e3' })).toBe(keyOf(1000));
    expect(keyOf('1000')).not.toBe(keyOf(1000));
  });

  test('a report shows them shortened', () => {
    // With 81 characters the text is one over the limit of 80, so 77 of them and three dots
    // remain. The member `other` must not show up, since a summary holds nothing but the key.
    const key = summarizeKey({ pk: 'x'.repeat(81), sk: LONG, other: 'secret' }, names);
    expect(key).toEqual({ pk: `${'x'.repeat(77)}...`, sk: LONG.$number });
  });
});

// Names are trimmed before they are compared, so ` pk ` repeats `pk`. The hint about commas needs
// a header of a single cell with a semicolon or tab in it.
test.each([
  [['pk', ' pk '], 'CSV headers must be unique.'],
  [['pk', ' '], 'CSV headers cannot be empty.'],
  [['pk', 'x'], 'CSV header is missing required key attribute: sk.'],
  [['x'], 'CSV header is missing required key attributes: pk, sk.'],
  [['pk;sk;x'], 'The columns must be separated by commas.'],
])('the header %j is refused', (cells, message) => {
  expect(() => checkCsvHeader(cells, ['pk', 'sk'])).toThrow(message);
});

// `{x` looks like JSON but does not parse, so it counts as a string. The text `{"S":"x"}` is
// parsed and then judged by its type name.
test.each([
  ['TRUE ', 'boolean'],
  ['["x"]', 'list (array)'],
  ['{"S":"x"}', 'string'],
  ['{x', 'string'],
  [{ $number: '12345678901234567890' }, 'number'],
  [{ NS: ['1'] }, 'set (array)'],
  [{ $set: [] }, 'map (object)'],
  [{ a: 1 }, 'map (object)'],
  [null, undefined],
])('%j looks like %s', (value, type) => {
  expect(inferImportColumnType(value)).toBe(type);
});
