/*
 * Checks where the cursor, drawn as | in both texts and taken out before the call, stands after
 * formatting.
 */
import { expect, test } from 'vitest';
import { offsetAfterFormat } from './offsetAfterFormat';

test.each([
  ['{"a":1,|"b":2}', '{\n  "a": 1,|\n  "b": 2\n}'],
  ['{"a":1,\n|"b":2}', '{\n  "a": 1,|\n  "b": 2\n}'],
  ['|{"a":1}', '|{\n  "a": 1\n}'],
  ['{"a":1}|', '{\n  "a": 1\n}|'],
])('the cursor stays behind its sign: %j', (before, after) => {
  expect(offsetAfterFormat(before.replace('|', ''), before.indexOf('|'), after.replace('|', ''))).toBe(
    after.indexOf('|'),
  );
  // A 1 that became a 2 is more than a change of blanks.
  expect(offsetAfterFormat('{"a":1}', 3, '{"a": 2}')).toBeUndefined();
});
