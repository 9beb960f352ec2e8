/*
 * Checks which numbers come back as `$number` tags, that digits inside strings stay untouched, and
 * that invalid text fails with the error of `JSON.parse`.
 */
import { expect, test } from 'vitest';
import { parseLosslessJson } from './index';

test.each<[text: string, value: unknown]>([
  ['12345678901234567890', { $number: '12345678901234567890' }],
  ['[-0.12345678901234567890,1e400]', [{ $number: '-0.12345678901234567890' }, { $number: '1e400' }]],
  ['{"a": 1e3, "b": 1.0000000000000000, "c": 9007199254740992, "d": true}', { a: 1000, b: 1, c: 2 ** 53, d: true }],
  [
    '["\\\\", ", 12345678901234567890 \\"", 9007199254740993]',
    ['\\', ', 12345678901234567890 "', { $number: '9007199254740993' }],
  ],
])('reads %s', (text, value) => {
  expect(parseLosslessJson(text)).toEqual(value);
});

test('fails like JSON.parse', () => {
  // The comma before the brace is invalid, and the long number would call for tagging: plain
  // parsing has to fail first.
  const text = '{"a": 12345678901234567890, }';
  let expected: unknown;
  try {
    JSON.parse(text);
  } catch (error) {
    expected = error;
  }
  expect(() => parseLosslessJson(text)).toThrow(expected as SyntaxError);
});
