/*
 * Checks the records that toDynamoOperationError makes of failed writes, from the diffs of single
 * writes to cancelled transactions, size limits and failures of other kinds. The failures are
 * built by hand, so no table is needed. Most cases on single writes go through conflictOf, which
 * wraps the stored item in a failed condition and picks the one conflict out of the record.
 */
import { expect, test } from 'vitest';
import type { TransactWriteEntry } from '../../shared/protocol/tables';
import { type Item, itemToAttributeValues } from '../../shared/values';
import { toDynamoOperationError } from './conflicts';

function failedCondition(stored?: Item) {
  // The service returns items as attribute values, and the report decodes them, so the stored item
  // is encoded first. Without one, Item is undefined, as when the service sends none back.
  const Item = stored && itemToAttributeValues(stored);
  return { name: 'ConditionalCheckFailedException', code: 'ConditionalCheckFailedException', message: 'Failed', Item };
}

function conflictOf(type: string, request: object, stored?: Item) {
  const { conditionalConflict } = toDynamoOperationError(failedCondition(stored), type, request);
  // A single failed condition gives exactly one conflict, so the first is the whole answer.
  return conditionalConflict!.conflicts[0]!;
}

test('a put shows exactly what differs, whatever the types of the values', () => {
  // None of these members may show up in the diff, although the request below writes two of them
  // differently: 1e3 for 1000, and the set in another order with 1.0 for 1. The $map wrapper marks
  // a real map whose key happens to be "$number", so that it is not taken for a number.
  const same = {
    id: 'a',
    long: { $number: '12345678901234567890' },
    thousand: 1000,
    bytes: { $binary: 'AAEC' },
    set: { $set: [1, 2] },
    tagLike: { $map: { $number: 'seven' } },
    list: [{ a: 1 }, null],
  };
  // The prices differ only in the 23rd decimal, which a double would lose, and the texts only in
  // character 5001.
  const stored = { ...same, price: { $number: '0.12345678901234567890123' }, text: `${'x'.repeat(5000)}a`, gone: true };
  const Item = {
    ...same,
    thousand: { $number: '1e3' },
    set: { $set: [2, { $number: '1.0' }] },
    price: { $number: '0.12345678901234567890124' },
    text: `${'x'.repeat(5000)}b`,
    'new one': [1],
  };
  const { diff, serverItem, itemUnavailable } = conflictOf('PUT', { Item }, stored);
  // The difference stands behind all that is shown of a long text.
  const textUpTo = (end: string) => `[4980 equal characters omitted] …${'x'.repeat(20)}${end}`;
  // Of the 5000 equal characters, 20 are kept before the difference, which leaves 4980 omitted.
  // Members of the stored item come first in their own order, followed by the added one.
  expect(diff).toEqual([
    {
      path: '$.price',
      type: 'changed',
      serverValue: { $type: 'number', value: '0.12345678901234567890123' },
      attemptedValue: { $type: 'number', value: '0.12345678901234567890124' },
    },
    { path: '$.text', type: 'changed', serverValue: textUpTo('a'), attemptedValue: textUpTo('b') },
    { path: '$.gone', type: 'removed', serverValue: true },
    { path: '$["new one"]', type: 'added', attemptedValue: [1] },
  ]);
  expect(itemUnavailable).toBe(false);
  // Unlike the diff, the preview cuts a text from its start: 4000 of 5001 characters are kept and
  // 1001 omitted.
  expect(serverItem).toMatchObject({
    text: expect.stringMatching(/^x{4000}… \[1001 characters omitted\]$/),
    long: { $type: 'number', value: '12345678901234567890' },
    bytes: { $type: 'binary', base64: 'AAEC', byteLength: 3, truncated: false },
    set: { $type: 'set', elementType: 'Number', values: [1, 2] },
    tagLike: { $number: 'seven' },
  });
});

test('a delete lists everything that it would have removed', () => {
  const { attempted, diff } = conflictOf('DELETE', { Key: {} }, { a: { b: 1, c: [2] }, d: {} });
  expect(attempted).toEqual({ operation: 'DELETE_ITEM' });
  // Maps are opened down to their members, so "a" itself is not listed. A list is one entry, and
  // an empty map is listed itself because it has no members to stand for it.
  expect(diff).toEqual([
    { path: '$.a.b', type: 'removed', serverValue: 1 },
    { path: '$.a.c', type: 'removed', serverValue: [2] },
    { path: '$.d', type: 'removed', serverValue: {} },
  ]);
});

test('an update is carried out on the stored item', () => {
  const request = {
    UpdateExpression:
      'SET #n = :b, info.lines[1] = :b, total = if_not_exists(total, :one) + :one REMOVE old, missing ' +
      'ADD cnt :one, exact :one, tags :tags DELETE flags :tags, none :tags',
    ExpressionAttributeNames: { '#n': 'first name' },
    ExpressionAttributeValues: { ':b': 'b', ':one': { $number: '0.1' }, ':tags': { $set: ['x', 'y'] } },
  };
  // Chosen so that each action has a telling result. 0.2 plus 0.1 must give 0.3, where doubles
  // give 0.30000000000000004, and "exact" has more digits than a double holds. Taking x and y from
  // the flags leaves no member, so the whole attribute goes.
  const stored = {
    'first name': 'a',
    info: { lines: ['a', 'b'] },
    old: 1,
    cnt: 0.2,
    exact: { $number: '12345678901234567890' },
    tags: { $set: ['x', 'z'] },
    flags: { $set: ['y'] },
  };
  const { attempted, diff } = conflictOf('UPDATE', request, stored);
  const formula = 'if_not_exists(total, :one) + :one';
  const set = (...values: string[]) => ({ $type: 'set', elementType: 'String', values });
  expect(attempted).toMatchObject({
    operation: 'UPDATE',
    changes: [
      { action: 'SET', path: '$["first name"]', value: 'b' },
      { action: 'SET', path: '$.info.lines[1]', value: 'b' },
      { action: 'SET', path: '$.total', value: { $type: 'expression', value: formula }, expression: formula },
      { action: 'REMOVE', path: '$.old' },
      { action: 'REMOVE', path: '$.missing' },
      { action: 'ADD', path: '$.cnt', value: 0.3, expression: 'cnt :one' },
      { action: 'ADD', path: '$.exact', value: { $type: 'number', value: '12345678901234567890.1' } },
      { action: 'ADD', path: '$.tags', value: set('x', 'y', 'z') },
      { action: 'DELETE', path: '$.flags' },
      { action: 'DELETE', path: '$.none' },
    ],
  });
  // Seven of the ten actions make a difference. The line in "info" already holds "b", while
  // "missing" and "none" are not in the stored item, so these three appear among the changes only.
  expect(diff.map(({ path, type }) => `${type} ${path}`)).toEqual([
    'changed $["first name"]',
    'added $.total',
    'removed $.old',
    'changed $.cnt',
    'changed $.exact',
    'changed $.tags',
    'removed $.flags',
  ]);
});

// NEW is no attribute type of DynamoDB, so decoding fails. Both cases must end in the same report,
// since an unreadable item is treated like an absent one.
test.each([
  ['without the stored item', failedCondition()],
  ['with a stored item that nobody can read', { ...failedCondition(), Item: { a: { NEW: '1' } } }],
])('%s the report shows the request and says why', (_state, failure) => {
  const request = { UpdateExpression: 'SET a = :a' };
  const { conditionalConflict } = toDynamoOperationError(failure, 'UPDATE', request);
  expect(conditionalConflict).toMatchObject({
    type: 'conditional-check',
    conflicts: [{ attempted: { operation: 'UPDATE', expression: 'SET a = :a' }, diff: [], itemUnavailable: true }],
    itemUnavailableMessage: 'DynamoDB did not return a conflicting item.',
  });
});

test('a cancelled transaction reports on the entries whose condition failed', () => {
  const TransactItems: TransactWriteEntry[] = [
    { Put: { TableName: 't', Item: { id: 1 } } },
    { ConditionCheck: { TableName: 't', Key: { id: 2 }, ConditionExpression: 'attribute_exists(a)' } },
    { Delete: { TableName: 't', Key: { id: 3 } } },
  ];
  // The failure has no code, so its name alone must be enough to recognize it. The entries that
  // did not fail carry the code None and belong in the reasons but not in the conflicts.
  const failure = {
    name: 'TransactionCanceledException',
    CancellationReasons: [
      { Code: 'None' },
      { Code: 'ConditionalCheckFailed', Message: 'The request failed', Item: { id: { N: '2' } } },
      { Code: 'None' },
    ],
  };
  const { conditionalConflict } = toDynamoOperationError(failure, 'TRANSACT_WRITE', { TransactItems });
  expect(conditionalConflict).toMatchObject({
    type: 'transaction-canceled',
    conflicts: [
      {
        operationIndex: 1,
        operationType: 'CONDITION_CHECK',
        attempted: { operation: 'CONDITION_CHECK', condition: 'attribute_exists(a)' },
        serverItem: { id: 2 },
        reasonCode: 'ConditionalCheckFailed',
        reasonMessage: 'The request failed',
      },
    ],
    reasons: [
      { operationIndex: 0, operationType: 'PUT', code: 'None', itemReturned: false },
      { operationIndex: 1, itemReturned: true },
      { operationIndex: 2, operationType: 'DELETE' },
    ],
  });
  // The item of the only conflict could be read, so there is nothing to excuse.
  expect(conditionalConflict).not.toHaveProperty('itemUnavailableMessage');
});

test('a report stays small for the largest items', () => {
  let deep: Item = { end: true };
  // Wraps the map 30 times, to go past the depth at which the preview stops.
  for (let level = 0; level < 30; level++) deep = { deep };
  const list = (length: number) => Array.from({ length }, (_, index) => index);
  const stored = {
    list: list(150),
    deep,
    ...Object.fromEntries(list(200).map(index => [`column${index}`, list(99)])),
  };
  const { serverItem, diff, diffTruncated } = conflictOf('DELETE', {}, stored);
  // Of the 150 elements the first 100 are kept, so the one at index 99 is the last before the
  // marker for the other 50.
  expect((serverItem!.list as unknown[]).slice(99)).toEqual([99, { $type: 'truncated', omitted: 50 }]);
  // The item has 202 members, the list, the deep map and 200 columns, of which 150 are shown.
  expect(serverItem!.$truncated).toEqual({ omittedKeys: 52 });
  // Each of the 202 members would be listed as removed, so the diff stops at its limit of 200 and
  // says so.
  expect([diff.length, diffTruncated]).toEqual([200, true]);
  const text = JSON.stringify({ serverItem, diff });
  expect(text).toContain('nesting depth limit');
  expect(text).toContain('item size limit');
  expect(text.length).toBeLessThan(60_000);
});

// A thrown string becomes the message itself, and undefined falls back to the default name and
// message. The Error shows that a long message is cut at 4000 characters and that a Date becomes
// ISO text.
test.each([
  { failure: 'no network', expected: { name: 'DynamoDBError', message: 'no network' } },
  { failure: undefined, expected: { name: 'DynamoDBError', message: 'DynamoDB operation failed' } },
  {
    failure: Object.assign(new Error('x'.repeat(5000)), { code: 'E', retryable: false, time: new Date(0), stack: 's' }),
    expected: {
      name: 'Error',
      message: `${'x'.repeat(4000)}… [1000 characters omitted]`,
      code: 'E',
      retryable: false,
      time: '1970-01-01T00:00:00.000Z',
      stack: 's',
    },
  },
])('any failure becomes a record: $expected.name $expected.code', ({ failure, expected }) => {
  // toEqual ignores members that are undefined, so the fields that a failure lacks need not be
  // listed.
  expect(toDynamoOperationError(failure, 'PUT', {})).toEqual({ kind: 'other', ...expected });
});
