import { expect, test } from 'vitest';
import type { Item } from '../values';
import { applyUpdateExpression } from './index';

const values = {
  ':x': 'new',
  ':y': 'newer',
  ':one': 1,
  ':fifth': 0.2,
  ':list': ['c'],
  ':tags': { $set: ['a', 'b'] },
  ':tagLike': { $map: { $number: 'seven' } },
};

test.each<{ fault: string; item: Item; update: string; after: Item }>([
  { fault: 'rounds a sum', item: { c: 0.1 }, update: 'SET c = c + :fifth', after: { c: 0.3 } },
  { fault: 'rounds a difference', item: { c: 0.05 }, update: 'SET c = c - :fifth', after: { c: -0.15 } },
  {
    fault: 'loses digits of a long number',
    item: { c: { $number: '12345678901234567890' } },
    update: 'ADD c :one',
    after: { c: { $number: '12345678901234567891' } },
  },
  {
    fault: 'reads a value that it has just written',
    item: { a: 1 },
    update: 'SET a = :x, b = a',
    after: { a: 'new', b: 1 },
  },
  {
    fault: 'removes the neighbour of an element',
    item: { list: [0, 1, 2, 3, [4, 5]] },
    update: 'REMOVE list[0], list[4][0], list[1], list[9] SET list[2] = :x',
    after: { list: ['new', 3, [5]] },
  },
  {
    fault: 'turns new elements around',
    item: { list: [0] },
    update: 'SET list[9] = :y, list[5] = :x',
    after: { list: [0, 'new', 'newer'] },
  },
  {
    fault: 'reads a map as a number',
    item: { m: { $map: { $number: 'seven' } } },
    update: 'SET m.a = :x REMOVE m.$number, m.b.c',
    after: { m: { a: 'new' } },
  },
  {
    fault: 'makes a number of a map',
    item: { m: { $number: 'seven', a: 1 }, text: 'a' },
    update: 'REMOVE m.a, text.a, missing.a',
    after: { m: { $map: { $number: 'seven' } }, text: 'a' },
  },
  {
    fault: 'leaves an empty set',
    item: { tags: { $set: ['b', 'a'] }, others: { $set: ['b', 'c'] } },
    update: 'DELETE tags :tags, missing :tags ADD others :tags, created :tags',
    after: { others: { $set: ['b', 'c', 'a'] }, created: { $set: ['a', 'b'] } },
  },
  {
    fault: 'misreads functions and names',
    item: { first: ['a'] },
    update: 'set #n = if_not_exists(#n, :one), first = list_append(first, list_append(:list, :list)), toString = :x',
    after: { 'a.b': 1, first: ['a', 'c', 'c'], toString: 'new' },
  },
])('an update never $fault', ({ item, update, after }) => {
  const request = {
    UpdateExpression: update,
    ExpressionAttributeNames: { '#n': 'a.b' },
    ExpressionAttributeValues: values,
  };
  const before = structuredClone(item);
  expect(applyUpdateExpression(item, request)).toEqual(after);
  expect(item).toEqual(before);
});

test.each([
  ['', 'Unexpected token "" before the first clause.'],
  ['SET missing.child = :x', 'Cannot set a nested value: "missing" does not exist on the item.'],
  ['SET text[0] = :x', 'A list index was used on a value that is not a list.'],
  ['SET text.child = :x', 'A name was used on a value that is not a map.'],
  ['SET a = missing', 'The path "missing" does not exist on the item.'],
  ['SET a = :missing', 'Unknown value placeholder :missing.'],
  ['SET a = size(text)', 'Unsupported function size().'],
  ['SET #missing = :x', 'Unknown attribute name placeholder #missing.'],
  ['SET a', 'Cannot parse SET action "a".'],
  ['ADD text :one', 'Arithmetic on a value that is not a number.'],
  ['ADD tiny :one', 'Arithmetic on a number outside the supported DynamoDB range.'],
  ['ADD text :tags', 'A set operation was applied to a value that is not a set.'],
  ['DELETE text :one', 'DELETE accepts a set.'],
])('%j fails and says why', (UpdateExpression, message) => {
  const item = { text: 'a', tiny: { $number: '1E-261' } };
  expect(() => applyUpdateExpression(item, { UpdateExpression, ExpressionAttributeValues: values })).toThrow(
    expect.objectContaining({ name: 'UnsupportedUpdateError', message }),
  );
});
