/*
 * Checks which number texts become doubles, which keep their digits in a $number tag and which are
 * refused, and that equal numbers share one canonical text.
 */
import { expect, test } from 'vitest';
import { canonicalNumber, coerceNumber, encodeAttributeValue, parseNumber } from './index';

test.each([
  ['0.10', 0.1],
  ['007', 7],
  ['+5', 5],
  ['.5', 0.5],
  ['5.', 5],
  ['-12.50', -12.5],
  ['0.000001', 0.000001],
  ['1E+21', 1e21],
  ['-0', -0],
  [' 1700000000000 ', 1_700_000_000_000],
  ['123456789012.345', 123_456_789_012.345],
])('%s is the double %d', (text, double) => {
  // toBe tells -0 from 0, so the sign of '-0' must survive.
  expect(parseNumber(text)).toBe(double);
});

// A double would not write these back: 1e3 would return as 1000, and 9007199254740993 as
// 9007199254740992.
test.each([
  '1e3',
  '0.0000001',
  '9007199254740993',
  '12345678901234567890',
  '0.12345678901234567890123456789012345678',
  '1e400',
  '1e-400',
])('%s stays as it is written', text => {
  expect(parseNumber(text)).toEqual({ $number: text });
  expect(encodeAttributeValue({ $number: text })).toEqual({ N: text });
});

test.each(['', ' ', '.', '-', '-.', '1.2.3', '1e', '1 2', '0x1', 'Infinity', '１'])('"%s" is no number', text => {
  expect(() => parseNumber(text)).toThrow(`"${text}" is not a valid DynamoDB number.`);
  expect(coerceNumber(text)).toBeUndefined();
});

// For 1.50 the digits 150 lose one zero and two decimals count against the exponent: 0 + 1 - 2
// gives 15e-1.
test.each([
  [{ $number: '1.50' }, '15e-1'],
  [{ $number: '0.15e1' }, '15e-1'],
  [1.5, '15e-1'],
  [100n, '1e2'],
  [100, '1e2'],
  [-25, '-25e0'],
  [0.001, '1e-3'],
  [{ $number: '-0.000' }, '0'],
  [{ $number: '.5e-99999999999999999999' }, '5e-100000000000000000000'],
])('all writings of a number have one canonical text: %o', (value, canonical) => {
  expect(canonicalNumber(value)).toBe(canonical);
});

test('a text has no canonical number', () => {
  expect(() => canonicalNumber('1')).toThrow('Expected a valid DynamoDB number.');
});
