/*
 * Checks listing, looking up and comparing by path against the same hard cases: attribute names
 * that look like tags, numbers in several notations, and sizes right at a limit. Paths are mostly
 * compared as formatted text, so these tests cover the formatting of unusual names too.
 */
import { expect, test } from 'vitest';
import { formatJsonPath } from '../../../shared/text/documentPath';
import { type Item, type ItemPath, valueAtPath } from '../../../shared/values';
import { diffItemPaths } from './diffItemPaths';
import { flattenJsonPaths } from './flattenJsonPaths';

const listedPaths = (item: Item) =>
  flattenJsonPaths(item).nodes.map(({ path, type }) => `${formatJsonPath(path)} ${type}`);

test('an item is listed as it is shown, each container before what it holds', () => {
  // At the top, `$number` is an ordinary attribute name. Inside, the `$map` tag is what keeps a
  // map with the only member `$number` from being read as a number.
  const row: Item = { $number: '5', list: [{ b: null }, []], map: { $map: { $number: 'seven' } } };
  expect(listedPaths(row)).toEqual([
    '["$number"] S',
    'list L',
    'list[0] M',
    'list[0].b NULL',
    'list[1] L',
    'map M',
    'map["$number"] S',
  ]);
  // An item whose only attribute has the name of a tag is no tag.
  expect(listedPaths({ $set: [1] })).toEqual(['["$set"] L', '["$set"][0] N']);
});

test.each<[path: ItemPath, value: unknown]>([
  [['map', '$number'], 'seven'],
  [['list', 1, 'a'], 1],
  [['text', 'length'], undefined],
  [['long', '$number'], undefined],
  [['toString'], undefined],
  [['list', 'length'], undefined],
])('%j leads to %j', (path, value) => {
  // `long` is a number with more digits than a JavaScript number holds exactly, so its tag is no
  // step that a path can take.
  const item = {
    map: { $map: { $number: 'seven' } },
    list: [0, { a: 1 }],
    text: 'abc',
    long: { $number: '12345678901234567890' },
  };
  expect(valueAtPath(item, path)).toEqual(value);
});

test('the list ends at its limits and says so', () => {
  const wide = (count: number) => Object.fromEntries(Array.from({ length: count }, (_, index) => [`a${index}`, index]));
  expect(flattenJsonPaths(wide(5000))).toMatchObject({ truncated: false, nodes: { length: 5000 } });
  expect(flattenJsonPaths(wide(5001))).toMatchObject({ truncated: true, nodes: { length: 5000 } });
  let deep: Item = {};
  // Builds 40 nested levels, of which the list shows those with paths of 1 to 33 steps.
  for (let level = 0; level < 40; level++) deep = { deep };
  expect(flattenJsonPaths(deep).nodes.map(({ path }) => path.length)).toEqual(
    Array.from({ length: 33 }, (_, index) => index + 1),
  );
  expect(diffItemPaths({}, wide(3), 2)).toMatchObject({ truncated: true, rows: { length: 2 } });
});

test('two items differ only where DynamoDB would hold different values', () => {
  // Equal values are written differently on purpose: 10.0 and 10, 1000 and 1e3, a set in another
  // order.
  const before = {
    id: 'a',
    count: { $number: '10.0' },
    thousand: 1000,
    tags: { $set: [2, { $number: '1e0' }] },
    list: ['a', 'b'],
    text: '10',
    gone: { a: 1, b: 2 },
    empty: {},
    shape: {},
  };
  // The attributes stand in another order than before, which must not show in the sorted rows.
  const after = {
    shape: [],
    empty: {},
    added: { a: [1] },
    text: 10,
    list: ['b', 'a', 'c'],
    tags: { $set: [1, 2] },
    thousand: { $number: '1e3' },
    count: 10,
    id: 'a',
  };
  const { rows } = diffItemPaths(before, after);
  // Lists are compared by position, so swapping a and b changes both places. `gone` is one row
  // without its members, and an empty map that becomes an empty list counts as changed.
  expect(rows.map(({ path, kind }) => `${kind} ${formatJsonPath(path)}`)).toEqual([
    'added added',
    'unchanged count',
    'unchanged empty',
    'removed gone',
    'unchanged id',
    'changed list[0]',
    'changed list[1]',
    'added list[2]',
    'changed shape',
    'unchanged tags',
    'changed text',
    'unchanged thousand',
  ]);
  expect(diffItemPaths(undefined, undefined).rows).toEqual([]);
});
