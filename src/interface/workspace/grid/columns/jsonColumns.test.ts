/*
 * Checks saved JSON columns through the hook, as several tabs would use it, and through the raw
 * text in localStorage that they are read from.
 */
import { act, renderHook } from '@testing-library/react';
import { beforeEach, expect, test } from 'vitest';
import { readJsonColumns } from './jsonColumns';
import { useJsonColumns } from './useJsonColumns';

const ORDERS = 'dev#eu-west-1#orders';
const KEY = `sorvanta.jsonColumns:${ORDERS}`;

// Saved columns outlive a hook, so without this a test would start with those of the one before.
beforeEach(() => localStorage.clear());

test('every tab of the table shows a column at once, and no column twice', () => {
  const one = renderHook(() => useJsonColumns(ORDERS)).result;
  const two = renderHook(() => useJsonColumns(ORDERS)).result;
  const other = renderHook(() => useJsonColumns('dev#eu-west-1#users')).result;
  act(() => {
    one.current.add(['lines', 0, 'sku']);
    // Dropped as a duplicate: paths are compared by their JSON text, which leaves two columns, not
    // three.
    two.current.add(['lines', 0, 'sku']);
    two.current.add(['address']);
  });
  expect([one, two, other].map(({ current }) => current.paths.length)).toEqual([2, 2, 0]);
  act(() => one.current.remove(['address']));
  expect(two.current.paths).toEqual([['lines', 0, 'sku']]);
});

test('there is room for 30 columns', () => {
  const { result } = renderHook(() => useJsonColumns(ORDERS));
  act(() => {
    for (let index = 0; index < 30; index++) result.current.add([`a${index}`]);
  });
  expect(() => result.current.add(['one more'])).toThrow(/maximum 30/);
  // Even a full list accepts `a3`, because a known path returns before the limit is checked.
  expect(() => result.current.add(['a3'])).not.toThrow();
});

// A path must start with a name, so `[0]` goes; -1 and 1.5 are no list positions, and 34 steps are
// too many.
test.each([
  ['no JSON', []],
  ['{"a":1}', []],
  [JSON.stringify([['a'], [], [0], ['a', -1], ['a', 1.5], Array(34).fill('a'), 'a', ['b', 2]]), [['a'], ['b', 2]]],
])('of the stored text %s only paths are taken', (text, paths) => {
  localStorage.setItem(KEY, text);
  expect(readJsonColumns(ORDERS)).toEqual(paths);
});
