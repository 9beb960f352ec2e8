/*
 * Checks that rows keep their order, selection and columns while items are added, written or read
 * again. RowSorter, EarlierRows and changeSelection are called directly; the hooks run in
 * renderHook, where a rerender stands for the next state of the table. Steps within a test build
 * on each other, because the sorter or hook remembers what came before. Object identity matters
 * throughout: the same request object means the same read, another one means that the rows were
 * read again.
 */
import { act, renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import type { Item, LosslessValue } from '../../../../shared/values';
import type { ItemList, TabRecord } from '../../../state/tabs';
import { appendItems } from '../../../state/tabs/ItemList';
import { changeSelection } from './changeSelection';
import { EarlierRows } from './EarlierRows';
import { RowSorter } from './RowSorter';
import { comparisonOf } from './useColumnSorting';
import { useRowIdentities } from './useRowIdentities';
import { useRowSelection } from './useRowSelection';
import { useTableRows } from './useTableRows';

test('a column of all kinds of values is sorted by kind first, with absent values last both ways', () => {
  // Too large for a JavaScript number to hold exactly, so it comes wrapped as text. It must still
  // sort among the numbers, after 10.
  const long = { $number: '12345678901234567890' };
  const values: (LosslessValue | undefined)[] = [null, ['a'], true, 'b', 10, undefined, 9, 'B', false, { a: 1 }, long];
  const sorted = (direction: 'ASC' | 'DESC') =>
    values
      .map((x): Item => (x === undefined ? {} : { x }))
      .sort(comparisonOf({ columnKey: 'x', direction }))
      .map(item => item.x);
  // Capital B comes before b because texts are compared by code unit, 66 against 98. Null and
  // undefined are kept out of this list, since reversing the direction must not move them to the
  // front.
  const rising = [9, 10, long, 'B', 'b', false, true, ['a'], { a: 1 }];
  expect(sorted('ASC')).toEqual([...rising, null, undefined]);
  expect(sorted('DESC')).toEqual([...rising.toReversed(), null, undefined]);
});

test('added rows find their places without a new sort, and the rows themselves keep theirs', () => {
  const rows = [3, 1, 2].map((x): Item => ({ x }));
  const comparison = vi.fn(comparisonOf({ columnKey: 'x', direction: 'ASC' }));
  const sorter = new RowSorter();
  expect(sorter.sort(rows, comparison)).toEqual([{ x: 1 }, { x: 2 }, { x: 3 }]);
  // The sorter must not sort the array it was given in place.
  expect(rows[0]).toEqual({ x: 3 });

  // 7 and 1000 have no common divisor, so each x from 0 to 999 occurs once, out of order. Once
  // sorted, a value equals its index, which puts 500.5 at 501.
  const many = Array.from({ length: 1000 }, (_, index): Item => ({ x: (index * 7) % 1000 }));
  sorter.sort(many, comparison);
  comparison.mockClear();
  // A new array that starts with the same objects: the sorter appends the added row to its last
  // order and sorts that.
  const more = sorter.sort([...many, { x: 500.5 }], comparison);
  expect([more.at(500), more.at(501), more.at(502)]).toEqual([{ x: 500 }, { x: 500.5 }, { x: 501 }]);
  // Going through 1001 items that are nearly in order takes about a thousand comparisons, and a
  // few more place the last one. Sorting from the unsorted order would pass the limit.
  expect(comparison.mock.calls.length).toBeLessThan(1100);

  // The first object is another one and no request is given, so nothing of the last order can be
  // kept and 5000 moves to the end.
  const changed = [{ x: 5000 }, ...many.slice(1)];
  expect(sorter.sort(changed, comparison).at(-1)).toEqual({ x: 5000 });
});

test('a change that waits counts for rows that come later, and moves none that is there', () => {
  const sorter = new RowSorter();
  const comparison = comparisonOf({ columnKey: 'x', direction: 'ASC' });
  const rows: Item[] = [];
  const orderWith = (next: Item, changed: Item) => {
    rows.push(next);
    const waiting = { read: 1, now: () => ({ applyTo: (item: Item) => (item.id === changed.id ? changed : item) }) };
    // The copy is needed: given the same array again, the sorter would return its last order
    // without looking for added rows.
    return Array.from(sorter.sort([...rows], comparison, undefined, waiting), ({ id }) => id).join('');
  };
  // The empty item has no id and matches no row, so nothing waits yet.
  expect(orderWith({ id: 'a', x: 1 }, {})).toBe('a');
  // The change would put a behind b, but a already has its place and stays. In the next step c is
  // new, so it is sorted by its waiting 0 instead of its stored 3.
  expect(orderWith({ id: 'b', x: 2 }, { id: 'a', x: 9 })).toBe('ab');
  expect(orderWith({ id: 'c', x: 3 }, { id: 'c', x: 0 })).toBe('cab');
});

test('written rows keep their places until they are sorted or read again', () => {
  // Makes new objects for all rows at each call, so a former row can be recognised only by its
  // key, id. Only the row called new is listed as added by the user.
  const tabWith = (colors: Record<string, string>, read: Partial<TabRecord>) => {
    const rows = Object.entries(colors).map(([id, color]): Item => ({ id, color }));
    return ordersTab({ schema, data: { Items: rows, addedItems: rows.filter(({ id }) => id === 'new') }, ...read });
  };
  // Passed again in the rerenders below, which marks their rows as written, not as read again.
  const first = { rowsRequest: { operationType: 'SCAN' as const } };
  const colors = { a: 'blue', b: 'red', c: 'blue', d: 'green' };
  const { result, rerender } = renderHook(useTableRows, { initialProps: tabWith(colors, first) });
  const sort = (direction: 'ASC' | 'DESC') =>
    act(() => result.current.items.setSortingOrder({ columnKey: 'color', direction }));
  const order = () => Array.from(result.current.items.rows, ({ id }) => id).join(' ');
  sort('ASC');
  expect(order()).toBe('a c d b');
  // Sorted afresh, yellow would put a at the end. With the same request it keeps the place it had
  // as blue.
  rerender(tabWith({ ...colors, a: 'yellow' }, first));
  expect(order()).toBe('a c d b');
  const changed = { new: 'white', ...colors, a: 'yellow' };
  rerender(tabWith(changed, first));
  expect(order()).toBe('new a c d b');
  // c stays where blue had put it although it is pink now. e is not among the added items, so it
  // is sorted in: cyan falls between blue and green.
  rerender(tabWith({ ...changed, c: 'pink', e: 'cyan' }, first));
  expect(order(), 'a later page finds its place').toBe('new a c e d b');

  const second = { rowsRequest: { operationType: 'SCAN' as const } };
  // Another request starts a new read, whose first page has only b. The order is checked once all
  // pages are there and isStreaming is gone.
  rerender(tabWith({ b: 'red' }, { ...second, isStreaming: true }));
  rerender(tabWith(changed, { ...second, isStreaming: true }));
  rerender(tabWith(changed, second));
  expect(order(), 'all were read again').toBe('c d b new a');
  rerender(tabWith({ ...changed, c: 'zebra' }, second));
  expect(order()).toBe('c d b new a');
  // Sorting by hand gives up the kept places: c now counts as zebra and comes first, and new is
  // sorted as white.
  sort('DESC');
  expect(order()).toBe('c a new b d');
});

test('columns keep their places, whatever is asked of their table', () => {
  const scan = (attributesList: string[], IndexName?: string) =>
    ordersTab({
      schema,
      attributesList,
      data: { Items: [] },
      rowsRequest: { operationType: 'SCAN', params: { TableName: 'Notes', IndexName } },
    });
  // Of a change that waits for its item.
  const early = { ...scan(['c']), data: undefined };
  const { result, rerender } = renderHook(useTableRows, { initialProps: early as TabRecord });
  rerender(scan(['a', 'b', 'c']));
  rerender(scan(['new', 'c', 'a']));
  // The scan names c first, yet the earlier order a, b, c holds. b is left out because it is no
  // longer listed, and the unknown name goes to the end.
  expect(result.current.items.attributeNames).toEqual(['a', 'c', 'new']);
  rerender(scan(['c', 'a', 'b'], 'stock'));
  // b returns to its place between a and c, so the order outlives a name's absence and a change of
  // index.
  expect(result.current.items.attributeNames, 'of other rows').toEqual(['a', 'b', 'c']);
  rerender({ ...scan(['c', 'a']), tablePath: 'another' });
  expect(result.current.items.attributeNames, 'of another table').toEqual(['c', 'a']);
  rerender(scan(['b', 'a']));
  // Back at the first table its own order applies again: a before b, though the scan names b
  // first.
  expect(result.current.items.attributeNames, 'again').toEqual(['a', 'b']);
});

/**
 * test.each reads these three while the module loads, so they have to be defined above it.
 */
const META = { isMeta: true, isShift: false };
const SHIFT = { isMeta: false, isShift: true };
const NONE = { isMeta: false, isShift: false };
// The order of the selected rows counts, since a range starts at the last one. From 5 to 3 it runs
// 5, 4, 3, and the 5 that is already there is not repeated. A plain click on one of several
// selected rows keeps that row instead of clearing all.
test.each([
  { selected: [], row: 3, keys: SHIFT, result: [3] },
  { selected: [1, 5], row: 3, keys: SHIFT, result: [1, 5, 4, 3] },
  { selected: [1, 5], row: 5, keys: META, result: [1] },
  { selected: [1, 5], row: 3, keys: META, result: [1, 5, 3] },
  { selected: [1, 5], row: 3, keys: NONE, result: [3] },
  { selected: [1, 5], row: 5, keys: NONE, result: [5] },
])('from $selected to row $row with $keys leads to $result', ({ selected, row, keys, result }) => {
  expect(changeSelection(selected, row, keys)).toEqual(result);
});

/**
 * Tests further up use this as well, which works because their callbacks run after the module has
 * been evaluated.
 */
const schema = {
  TableName: 'Notes',
  KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' as const }],
  AttributeDefinitions: [],
};
const table = { tablePath: 'dev#eu-west-1#Notes', schema };
const showRows = (initialProps: Item[]) =>
  renderHook((rows: Item[]) => useRowSelection(useRowIdentities(table, rows)), { initialProps });

test('a selection follows its items and ends with them', () => {
  const first = [{ id: 'a' }, { id: 'b', total: 1 }, { id: 'c' }];
  const { result, rerender } = showRows(first);
  // The second 1 is dropped, and so are 7 and -1, which point at no row. The order of the others
  // stays.
  act(() => result.current.setSelectedRows([2, 1, 1, 7, -1]));
  expect(result.current.selectedRows).toEqual([2, 1]);

  // b is a new object with another total and is found by its key at index 0. c is gone, and its
  // selection ends: when it comes back below, only b is selected.
  rerender([{ id: 'b', total: 2 }, { id: 'x' }, { id: 'a' }]);
  expect(result.current.selectedRows).toEqual([0]);
  rerender(first);
  expect(result.current.selectedRows).toEqual([1]);
});

test('a selected row that comes late is looked for among the new rows only', () => {
  // Unlike in showRows, the second argument is true, and the selection outlasts lists that lack
  // the item.
  const { result, rerender } = renderHook((rows: ItemList) => useRowSelection(useRowIdentities(table, rows), true), {
    initialProps: [{ id: 'late' }] as ItemList,
  });
  act(() => result.current.setSelectedRows([0]));
  let rows = appendItems(
    [],
    Array.from({ length: 1000 }, (_, id) => ({ id })),
  );
  rerender(rows);
  // Set up after the first 1000 rows were rendered, so that looking through those does not count.
  // The spy sits on the prototype because rows is replaced in each round.
  const at = vi.spyOn(Object.getPrototypeOf(rows), 'at');
  for (const id of ['x', 'y', 'late', 'z']) {
    rows = appendItems(rows, [{ id }]);
    rerender(rows);
  }
  expect(result.current.selectedRows).toEqual([1002]);
  // Going through the 1000 old rows in even one of the four rounds would exceed this.
  expect(at.mock.calls.length).toBeLessThan(50);
});

test('of equal rows only the one that was meant is selected', () => {
  // These items lack the key attribute id and look alike, so only their position tells them apart.
  const { result, rerender } = showRows([{ name: 'x' }, { name: 'x' }, { name: 'x' }]);
  act(() => result.current.toggleSelectedRow(1, NONE));
  expect(result.current.selectedRows).toEqual([1]);

  // A new item waits with the key of a stored one.
  rerender([{ id: 'a' }, { id: 'b' }, { id: 'c' }, { id: 'a' }]);
  act(() => result.current.setSelectedRows([3]));
  rerender([{ id: 'a' }, { id: 'b' }, { id: 'a' }]);
  // Two rows have the key a, and the second was selected. It moved from index 3 to 2; index 0
  // would be the stored one.
  expect(result.current.selectedRows).toEqual([2]);
});

test('rows that are read again page by page keep their columns', () => {
  const earlierRows = new EarlierRows();
  const before = { ...ordersTab(), data: { Items: [{ id: 1 }, { id: 2, note: 'x' }] }, attributesList: ['id', 'note'] };
  earlierRows.fillUp(before);
  // The first page of the new read has one of the two rows. The second must be filled in from
  // before.
  const firstPage = { ...before, data: { Items: [{ id: 1 }] }, attributesList: ['id'], isStreaming: true };
  const shown = earlierRows.fillUp({ ...firstPage, rowsRequest: { operationType: 'SCAN' } });
  expect(shown.data?.Items).toHaveLength(2);
  // The same array is expected, not just equal names, because another list would draw every cell
  // again.
  expect(shown.attributesList).toBe(before.attributesList);
});
