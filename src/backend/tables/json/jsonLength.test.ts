/*
 * Checks the computed length against the real text of `JSON.stringify`, with values that take the
 * shortcuts for plain texts and short decimals and others that cannot.
 */
import { expect, test } from 'vitest';
import type { LosslessValue } from '../../../shared/values';
import { jsonLength } from './jsonLength';

test.each<LosslessValue>([
  ['', 'plain', 'say "hi"', 'a\\b', 'line\n\u0000', 'é€😀', '\ud83d', '\u007f'],
  [0, -0, 7, -12.5, 0.001, 0.0005, 0.1 + 0.2, 999_999_999_999.999, 1e15, 1e21, 1e-7, -1e300],
  { 'a "name"': null, yes: true, no: false, empty: {}, list: [], nested: [{ a: [1, { b: 'c' }] }, {}] },
])('the length of %j is that of its text', value => {
  expect(jsonLength(value)).toBe(JSON.stringify(value).length);
});
