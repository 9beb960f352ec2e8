/*
 * Checks the form's logic without drawing anything, in three tables of cases. The first reads
 * typed text as a number, the second converts values between kinds, and the third sends one action
 * to a fresh store and looks at the resulting item.
 */
import { expect, test } from 'vitest';
import type { Item, LosslessValue } from '../../../../shared/values';
import { createItemFormStore, type ItemFormAction } from './itemFormStore';
import { checkNumberText } from './values/checkNumberText';
import { convertValueKind, type ValueKind } from './values/valueKinds';

/**
 * Has more digits than a JavaScript number keeps, so it has to travel as text inside the $number
 * tag.
 */
const twentyDigits = '12345678901234567890';

// A plain number is expected only where it keeps the typed digits. 9007199254740993 is 2^53 + 1
// and would round to 9007199254740992, so it stays text, while a 1 with 21 zeros comes back as
// 1e21.
test.each<[typed: string, check: object]>([
  [' 7 ', { value: 7 }],
  ['-.5e3', { value: -500 }],
  ['9007199254740993', { value: { $number: '9007199254740993' } }],
  [`1${'0'.repeat(21)}`, { value: 1e21 }],
  ['0.12345678901234567890', { value: { $number: '0.12345678901234567890' } }],
  ['0.00000123', { value: 0.00000123 }],
  ['1e400', { error: 'Number is out of range' }],
  [`0.${'1'.repeat(39)}`, { error: 'More than 38 digits' }],
  ['abc', { error: 'Not a valid number' }],
  ['0x10', { error: 'Not a valid number' }],
  ['  ', { error: 'Enter a number' }],
])('%j typed for a number', (typed, check) => {
  expect(checkNumberText(typed)).toEqual(check);
});

// Only the kinds named in a case are converted and compared. An undefined result means that the
// value has no form in that kind, as with "hello" as a number.
test.each<[value: LosslessValue, kinds: Partial<Record<ValueKind, unknown>>]>([
  ['hello', { string: 'hello', number: undefined, boolean: true, object: { string: 'hello' }, array: ['hello'] }],
  [0, { string: '0', boolean: false, null: null, object: { number: 0 } }],
  [true, { string: 'true', number: 1, array: [true] }],
  [null, { string: '', number: undefined, boolean: false, object: { null: null } }],
  [['a', 'b'], { string: '', number: undefined, boolean: false, object: { 0: 'a', 1: 'b' } }],
  [
    { x: 1, y: { z: 2 } },
    { string: '', array: [1, { z: 2 }] },
  ],
  [{ $number: twentyDigits }, { string: twentyDigits, boolean: true, array: [{ $number: twentyDigits }] }],
  [{ $set: ['a', 'b'] }, { array: ['a', 'b'] }],
  [{ $binary: 'AAAA' }, { string: 'AAAA', object: { binary: { $binary: 'AAAA' } } }],
])('%j as other kinds', (value, kinds) => {
  // Each kind starts again from the original value, so no conversion builds on another.
  const converted = Object.keys(kinds).map(kind => [kind, convertValueKind(kind as ValueKind, value)]);
  expect(Object.fromEntries(converted)).toEqual(kinds);
});

// The expected item is written as JSON text because the order of keys counts here, which toEqual
// would not notice. A renamed b must still stand between a and c, and a key named __proto__ must
// be an entry of its own.
test.each<[what: string, before: Item, action: ItemFormAction, after: string]>([
  [
    'a switch makes true of false',
    { flags: [true, false] },
    { type: 'switchValue', path: ['flags', 1] },
    '{"flags":[true,true]}',
  ],
  [
    'a renamed entry keeps its place and its value',
    { map: { a: 1, b: 2, c: 3 } },
    { type: 'updateKeyOfPath', path: ['map', 'b'], key: '__proto__' },
    '{"map":{"a":1,"__proto__":2,"c":3}}',
  ],
  [
    'a map that is left with the name of a tag stays a map',
    { map: { $set: [1], other: 2 } },
    { type: 'deletePath', path: ['map', 'other'] },
    '{"map":{"$map":{"$set":[1]}}}',
  ],
  [
    'an attribute may have the name of a tag',
    { a: [1] },
    { type: 'updateKeyOfPath', path: ['a'], key: '$set' },
    '{"$set":[1]}',
  ],
  [
    'a member of a set is changed inside the set',
    { a: { $set: ['x', 'y'] } },
    { type: 'updateDataOfPath', path: ['a', 1], data: 'z' },
    '{"a":{"$set":["x","z"]}}',
  ],
  [
    'an entry joins a list inside a list',
    { a: [[1, 2], 3] },
    { type: 'insertEntry', path: ['a', 0], position: 1, key: '', data: 'new' },
    '{"a":[[1,"new",2],3]}',
  ],
])('%s', (_what, before, action, after) => {
  // A new store for each case keeps the actions of one from reaching the next.
  const store = createItemFormStore(before);
  store.dispatch(action);
  expect(JSON.stringify(store.getState().data)).toBe(after);
});
