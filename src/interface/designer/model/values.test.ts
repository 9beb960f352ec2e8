/*
 * Checks the way of a value through the designer: finding its type, coercing raw input, reading
 * and writing DynamoDB JSON, summing it up for display and choosing the type of a key. The tests
 * are independent of each other and share just one long number. That number runs through several
 * of them because it must never lose digits.
 */
import { describe, expect, test } from 'vitest';
import { attributeTypeOfCode, normalizeAttributeType } from './attributeTypes';
import { coerceAttributeValue } from './coerceAttributeValue';
import { attributeValueFromDynamoJson, cellToAttributeValue, isCellExportable, rowFromDynamoJson } from './dynamoJson';
import { keyAttributeType } from './keyAttributeType';
import { summarizeCellValue } from './summaries';
import type { DesignerModel } from './types';

/**
 * Twenty digits are more than a JavaScript number holds exactly, so a conversion would change the
 * last ones. The tests expect it to stay text.
 */
const LONG = '12345678901234567890';

// Each spelling must lead to the type it is listed under, whatever its case or spacing.
test('a type is found by its name, its code and what people call it', () => {
  const names = { stringSet: ['SS', 'ss', 'String Set', 'stringset', 'stringSet'], boolean: ['BOOL', 'Boolean'] };
  for (const [type, spellings] of Object.entries(names)) {
    expect(spellings.map(normalizeAttributeType)).toEqual(spellings.map(() => type));
  }
  // Whatever is not recognized becomes a string. "constructor" is among them because plain objects
  // inherit a member of that name, which a careless lookup would find.
  const others = ['Composite String', 'template', '', 5, 'constructor'];
  expect(others.map(normalizeAttributeType)).toEqual(others.map(() => 'string'));
  // Codes are matched by their exact case, unlike the names above: "NS" is a number set, but "ns"
  // falls back to string.
  expect(['NS', 'ns', undefined].map(attributeTypeOfCode)).toEqual(['numberSet', 'string', 'string']);
});

// Input that does not fit is handed back unchanged beside the error, so nothing typed is lost. An
// empty number gives neither value nor error. Sets drop duplicates and keep the first: 1 and "1"
// are the same number, so [1, "1", 2] becomes [1, 2].
test.each([
  ['number', '12', { value: 12 }],
  ['number', '1e3', { value: 1000 }],
  ['number', LONG, { value: LONG }],
  ['number', '', {}],
  ['number', '12 kg', { value: '12 kg', error: 'Number attributes need a numeric value.' }],
  ['boolean', 'TRUE', { value: true }],
  ['map', [], { value: [], error: 'Map attributes need a JSON object.' }],
  ['stringSet', ['a', 'b', 'a'], { value: ['a', 'b'] }],
  ['stringSet', ['a', 1], { value: ['a', 1], error: 'String Set attributes may only contain strings.' }],
  ['numberSet', [1, '1', 2, LONG], { value: [1, 2, LONG] }],
  ['numberSet', 'x', { value: 'x', error: 'Number Set attributes need a JSON array of numbers.' }],
  ['binarySet', [], { value: [], error: 'DynamoDB does not allow empty sets.' }],
  ['binary', '', { value: '' }],
  ['binary', 'abc', { value: 'abc', error: 'Binary attributes hold base64 text.' }],
])('a %s made of %j', (type, raw, expected) => {
  expect(coerceAttributeValue(type, raw)).toEqual(expected);
});

describe('values of DynamoDB', () => {
  // The long number appears alone, in a map and in a set, since each of these places could round
  // it separately.
  const values = {
    long: { N: LONG },
    short: { N: '1.5' },
    nested: { M: { id: { N: LONG }, none: { NULL: true }, list: { L: [{ BOOL: false }, { N: '2' }] } } },
    numbers: { NS: ['1', LONG] },
    bytes: { B: 'aGk=' },
    flag: { BOOL: false },
  };

  test('come back unchanged, however long a number is', () => {
    const cells = rowFromDynamoJson(values);
    const written = Object.entries(cells).map(([name, cell]) => [name, cellToAttributeValue(cell)]);
    expect(Object.fromEntries(written)).toEqual(values);
  });

  // The error names both the type and the attribute, so that the faulty spot can be found. A blank
  // number is read as it stands instead of turning into 0.
  test('of an unknown type are refused by name, and blank numbers stay', () => {
    expect(() => rowFromDynamoJson({ a: { X: 1 } })).toThrow('Unsupported DynamoDB type "X" on attribute "a".');
    expect(attributeValueFromDynamoJson({ N: ' ' })).toEqual({ type: 'number', value: ' ' });
  });

  test('are only made of what DynamoDB takes', () => {
    // Infinity, an empty number and an empty set are refused. Digits held as text pass, and so
    // does a boolean without a value.
    const cells = [
      { type: 'number', value: 'Infinity' },
      { type: 'number', value: '' },
      { type: 'stringSet', value: [] },
      { type: 'number', value: '7' },
      { type: 'boolean' },
    ];
    expect(cells.map(isCellExportable)).toEqual([false, false, false, true, true]);
    // A cell with a template is written as a string even when its type says number, because the
    // rendered text is what counts.
    expect(cellToAttributeValue({ type: 'number', value: 'USER#1', template: 'USER#${id}' })).toEqual({ S: 'USER#1' });
  });
});

test('a cell is summed up in one line', () => {
  const cells = [
    { type: 'binary', value: 'aGkh' },
    { type: 'map', value: { a: 1, b: {} } },
    { type: 'numberSet', value: [1, 2] },
    { type: 'list', value: [null, [1], {}, 'x'] },
    { type: 'null' },
  ];
  // Four base64 characters without padding are three bytes. Inside the list, null, an inner list
  // and an inner map take their short forms.
  const texts = ['<binary 3 B>', '{a, b}', 'Set(2) [1, 2]', '[null, [1], {…}, x]', 'NULL'];
  // The arrow function matters: passed directly, `map` would hand over the index as the limit and
  // cut the texts.
  expect(cells.map(cell => summarizeCellValue(cell))).toEqual(texts);
  // The default limit is 60: 59 characters and the ellipsis.
  expect(summarizeCellValue({ type: 'list', value: Array(99).fill('abc') })).toMatch(/^.{59}…$/);
});

test('a key is a number only when every plain value is one', () => {
  // Builds a model from nothing but rows with a `pk` cell, which is all these cases need.
  const typeOf = (...cells: object[]) =>
    keyAttributeType({ data: cells.map(pk => ({ __id: '', pk })) } as unknown as DesignerModel, 'pk');
  const number = { type: 'number', value: 1 };
  // The templated cell has no say, so the one plain number decides. In the next case a plain text
  // beside the number is enough to make the key a string.
  expect(typeOf(number, { type: 'string', template: '${id}' })).toBe('N');
  expect(typeOf(number, { type: 'string', value: '~new~' })).toBe('S');
  expect(typeOf({ type: 'boolean', value: true })).toBe('S');
});
