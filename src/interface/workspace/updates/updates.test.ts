import { expect, test } from 'vitest';
import type { LosslessValue } from '../../../shared/values';
import { PlaceholderAllocator } from '../../utils/PlaceholderAllocator';
import { diffAttributes } from './diffAttributes';
import { parseTypedValue } from './parseTypedValue';
import type { UpdateValueType } from './valueTypes';

test.each<[type: UpdateValueType, text: string, value: LosslessValue]>([
  ['string', ' a ', ' a '],
  ['number', ' 42 ', 42],
  ['number', '12345678901234567890', { $number: '12345678901234567890' }],
  ['boolean', 'TRUE ', true],
  ['json', '{"S": "x"}', 'x'],
  ['json', '{"total": 12345678901234567890}', { total: { $number: '12345678901234567890' } }],
  ['string-set', 'a, b,\n a,, ', { $set: ['a', 'b'] }],
  ['string-set', '["a, b", "c"]', { $set: ['a, b', 'c'] }],
  ['number-set', '1, 2, 1.0', { $set: [1, 2] }],
  ['number-set', '[12345678901234567890, 1]', { $set: [{ $number: '12345678901234567890' }, 1] }],
  ['binary', 'QU\nJD', { $binary: 'QUJD' }],
])('the %s %j is taken as it was meant', (type, text, value) => {
  expect(parseTypedValue(type, text)).toEqual(value);
});

test.each<[type: UpdateValueType, text: string, message: string]>([
  ['number', '', '"" is not a valid DynamoDB number.'],
  ['boolean', 'yes', '"yes" must be true or false.'],
  ['json', '{', 'Invalid JSON: '],
  ['string-set', ' , ', 'A set needs at least one member.'],
  ['number-set', '1, b', '"b" is not a valid DynamoDB number.'],
  ['binary', 'abc', 'Binary values must be base64 text.'],
])('the %s %j is refused with a reason', (type, text, message) => {
  expect(() => parseTypedValue(type, text)).toThrow(message);
});

test('different names and values never share a placeholder', () => {
  const placeholders = new PlaceholderAllocator();
  expect(['a-b.c[0][1]', 'a_b', 'a-b', '日', 'orders[0]["unit price"]'].map(path => placeholders.path(path))).toEqual([
    '#a_b.#c[0][1]',
    '#a_b_2',
    '#a_b',
    '#_',
    '#orders[0].#unit_price',
  ]);
  expect(placeholders.names).toEqual({
    '#a_b': 'a-b',
    '#c': 'c',
    '#a_b_2': 'a_b',
    '#_': '日',
    '#orders': 'orders',
    '#unit_price': 'unit price',
  });
  expect([placeholders.value('set', 'a b', 1), placeholders.value('set', 'a.b', 2)]).toEqual([
    ':set_a_b',
    ':set_a_b_2',
  ]);
  expect(placeholders.values).toEqual({ ':set_a_b': 1, ':set_a_b_2': 2 });
  expect(() => placeholders.path(' ')).toThrow('The path is empty.');
  expect(() => placeholders.path('a[""]')).toThrow('A path segment cannot be empty.');
});

test('attributes differ only where DynamoDB would hold different values', () => {
  const before = { same: 1, gone: null, tags: { $set: ['a', 'b'] }, count: 1 };
  const after = { tags: { $set: ['b', 'a'] }, toString: 'x', same: { $number: '1e0' }, count: '1' };
  expect(diffAttributes(before, after)).toEqual([
    { attribute: 'gone', type: 'removed', before: null },
    { attribute: 'count', type: 'changed', before: 1, after: '1' },
    { attribute: 'toString', type: 'added', after: 'x' },
  ]);
  expect(diffAttributes(undefined, undefined)).toEqual([]);
});
