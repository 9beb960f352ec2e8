/*
 * Pins down when two keys or values count as the same, and which text stands for a value on the
 * screen. Canonical text ignores member order, valuesEqual also lets typed text match a number,
 * and displayValue has a fallback for values that fail to convert.
 */
import { expect, test } from 'vitest';
import { canonicalJson, displayValue, keyFingerprint, losslessEquals, valuesEqual } from './index';

test('a key has one fingerprint, however it is written', () => {
  const fingerprint = keyFingerprint({ pk: 1, sk: 'a' });
  expect(keyFingerprint({ sk: 'a', pk: { $number: '1.0' } })).toBe(fingerprint);
  // Only real numbers are made canonical in a key; the text '1' stays a text.
  expect(keyFingerprint({ pk: '1', sk: 'a' })).not.toBe(fingerprint);
});

test('canonical text sorts members by name, also those that look like numbers', () => {
  // JavaScript itself would list 9 before '-1'; sorting the names as texts puts "-1" first.
  expect(canonicalJson({ b: [2, undefined], 9: 1n, 10: undefined, '-1': { d: null, c: 'ü' } })).toBe(
    '{"-1":{"c":"ü","d":null},"9":{"$number":"1"},"b":[2,null]}',
  );
});

// Two texts are compared as they stand, so '5' and '5.0' differ, although each of them equals the
// number 5.
test.each<[a: unknown, b: unknown, equal: boolean]>([
  [5, '5.0', true],
  ['5', '5.0', false],
  [{ $number: '12345678901234567890' }, ' 12345678901234567890 ', true],
  [{ $number: '12345678901234567890' }, { $number: '12345678901234567891' }, false],
  [{ a: 1, b: [2] }, { b: [{ $number: '2' }], a: 1n }, true],
  [new Uint8Array([65]), { $binary: 'QQ==' }, true],
  [null, 'null', false],
  [undefined, undefined, false],
])('compares %o with %o as the user would: %s', (a, b, equal) => {
  expect(valuesEqual(a, b)).toBe(equal);
  expect(valuesEqual(b, a)).toBe(equal);
});

test('values that cannot be stored are compared as they are', () => {
  expect(losslessEquals({ a: { $set: [] }, b: 1 }, { b: 1, a: { $set: [] } })).toBe(true);
  expect(losslessEquals({ $set: [] }, { $set: [null] })).toBe(false);
});

// In the last row the bigint shows as "1" in quotes, because rawJson turns it into a text that
// JSON.stringify can write.
test.each<[value: unknown, text: string]>([
  [undefined, ''],
  [null, 'null'],
  ['a "b"', 'a "b"'],
  [-0.5, '-0.5'],
  [{ $number: '1e3' }, '1e3'],
  [{ $set: ['a', 'b'] }, 'Set(2) ["a", "b"]'],
  [new Set([1, 2n ** 60n]), 'Set(2) [1, 1152921504606846976]'],
  [{ $set: [{ $binary: 'QQ==' }] }, 'Set(1) [QQ==]'],
  [{ a: [1, { b: true }] }, '{"a":[1,{"b":true}]}'],
  [{ $set: [], count: 1n, bad: { $set: [] } }, '{"$set":[],"count":"1","bad":{"$set":[]}}'],
])('shows %o', (value, text) => {
  expect(displayValue(value)).toBe(text);
});
