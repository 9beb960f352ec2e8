/*
 * Runs bulk updates against the session's server and compares the result, the progress events and
 * the stored items. Most tests get a table and a request id of their own from tableWith, whose
 * helpers read only the events with that id. Scripts on the server supply what real tables do at
 * bad moments: throttled, refused, lost or hanging calls, and items that changed after they were
 * found. A recurring check is that the changes told to the page agree with what was really stored.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type { BulkUpdateResult, BulkUpdateSource, BulkUpdateStart } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { handleBulkUpdateRequest } from './handleBulkUpdateRequest';

let session: TableSession;
/**
 * Counts the tables, so that names and request ids never repeat within the session and the events
 * of one test stay apart from those of another.
 */
let lastId = 0;

beforeAll(async () => {
  session = await startTableSession();
  // Pauses between repeats end at once, so throttled calls cost the tests no time.
  const retry = { sleep: async () => {} };
  session.router.handle('BULK_UPDATE_REQUEST', handleBulkUpdateRequest(session.emit, session.store, { retry }));
});
afterAll(() => session.dispose());

/**
 * Gives i0, i1 and so on, with visits equal to the index. The extra fields come last and would win
 * over both.
 */
const numbered = (count: number, fields: Item = {}) =>
  Array.from({ length: count }, (_, index): Item => ({ id: `i${index}`, visits: index, ...fields }));

/** A table with these items, and what is needed to update them. */
async function tableWith(items: Item[], settings: Parameters<TableSession['createTable']>[2] = {}) {
  lastId += 1;
  const [name, requestId] = [`Bulk${lastId}`, `bulk-${lastId}`];
  const tablePath = await session.createTable(name, items, settings);
  // A scan gives items in no useful order, so they are sorted by visits; a test that changes
  // visits must expect its items in the new order.
  const stored = async () => {
    const { Items } = await session.tableAt(tablePath).scan({ TableName: name });
    return Items.toSorted((a, b) => Number(a.visits) - Number(b.visits));
  };
  const scan = { operationType: 'SCAN', params: { TableName: name } } as const;
  // The request is spread last and overrides the defaults, even with undefined. The scan of the
  // whole table is the source only when no keys are given.
  const update = (request: Partial<BulkUpdateStart>) =>
    session.invoke('BULK_UPDATE_REQUEST', {
      action: 'update',
      requestId,
      tablePath,
      UpdateExpression: 'SET seen = :yes',
      ExpressionAttributeValues: { ':yes': true },
      ...(!request.keys && { source: scan }),
      ...request,
    } as BulkUpdateStart) as Promise<BulkUpdateResult>;
  const progress = () => session.eventsOn('BULK_UPDATE_PROGRESS').filter(event => event.requestId === requestId);
  // An event carries just the changes since the one before, so the whole is found by joining them.
  // Updates begun through the same helper share their request id, and their changes add up here.
  const changes = () => progress().flatMap(event => event.changes);
  const left = () => progress().flatMap(event => event.left ?? []);
  const cancel = () => session.invoke('BULK_UPDATE_REQUEST', { action: 'cancel', requestId });
  return { name, scan, stored, update, progress, changes, left, cancel };
}

test('selected items are updated once each, and those that are gone or differ stay as they are', async () => {
  const items = [
    { id: 'a', visits: 1, tags: { $set: ['x'] }, long: { $number: '12345678901234567890' } },
    { id: 'b', visits: 2 },
  ];
  const { update, stored, changes } = await tableWith(items);
  // Five records hold three keys: a comes twice with different other members, and the last has no
  // id. Only a meets the condition; b and gone are skipped. The record without a key counts as
  // failed but not in the total, so 1 updated and 2 skipped make up the 3.
  const result = await update({
    keys: [{ id: 'a', visits: 9 }, { id: 'a' }, { id: 'b' }, { id: 'gone' }, { visits: 3 }],
    ConditionExpression: ' visits = :one OR #sorvanta_pk = :one ',
    ExpressionAttributeNames: { '#sorvanta_pk': 'other' },
    ExpressionAttributeValues: { ':yes': true, ':one': 1 },
  });
  expect(result).toMatchObject({ total: 3, updated: 1, failed: 1, skipped: 2, cancelled: false });
  expect(result.error).toBeUndefined();
  expect(result.failures).toMatchObject([
    { key: { visits: 3 }, error: { code: 'MISSING_KEY', message: 'Key attribute "id" is missing from the item.' } },
  ]);
  // Without a condition of the user's, only the absence of the item can be the reason, so it is
  // named among the failures even though it counts as skipped.
  expect(await update({ keys: [{ id: 'gone' }] })).toMatchObject({ failures: [{ conditionFailed: true }], skipped: 1 });
  // The image from before keeps the set and the long number exactly; as a plain JavaScript number
  // those 20 digits would lose precision.
  expect(changes()).toEqual([{ id: expect.any(String), key: { id: 'a' }, before: items[0] }]);
  expect(await stored()).toEqual([{ ...items[0], seen: true }, items[1]]);

  // Now the update may create the item. There was nothing before it, so the change has no such
  // member.
  expect(await update({ keys: [{ id: 'new' }], skipMissing: false })).toMatchObject({ updated: 1 });
  expect(changes()[1]).toEqual({ id: expect.any(String), key: { id: 'new' } });
});

test('every item that a request matches is updated, whatever the size of its pages', async () => {
  const { name, update, stored, progress, changes } = await tableWith(numbered(60));
  // Limit and start key describe the one page that the user was looking at. If they were kept,
  // items would be missing; the filter alone counts, and visits from 10 to 59 makes 50 items.
  const params = {
    TableName: name,
    Limit: 7,
    ExclusiveStartKey: { id: 'i5' },
    FilterExpression: 'visits >= :ten',
    ExpressionAttributeValues: { ':ten': 10 },
  };
  const source = { operationType: 'SCAN', params } as const;
  expect(await update({ source })).toMatchObject({ total: 50, updated: 50, failed: 0 });
  expect((await stored()).filter(item => item.seen)).toHaveLength(50);
  expect(changes()).toHaveLength(50);
  expect(progress()[0]).toMatchObject({ phase: 'collecting', done: 0, total: 0 });
  expect(progress().at(-1)).toMatchObject({ phase: 'done', done: 50, total: 50, updated: 50 });

  // The cap stops the collection at 20 of the 50. Those 20 are still updated, and the error says
  // that there were more.
  const capped = await update({ source: { ...source, maxItems: 20 } });
  expect(capped).toMatchObject({ total: 20, updated: 20, error: { code: 'MORE_ITEMS_MATCH' } });
});

/**
 * The index holds only the keys, id and color, so a query through it never sees visits.
 */
const byColor = {
  AttributeDefinitions: ['id', 'color'].map(AttributeName => ({ AttributeName, AttributeType: 'S' as const })),
  GlobalSecondaryIndexes: [
    {
      IndexName: 'byColor',
      KeySchema: [{ AttributeName: 'color', KeyType: 'HASH' as const }],
      Projection: { ProjectionType: 'KEYS_ONLY' as const },
    },
  ],
};
const red = { ExpressionAttributeNames: { '#c': 'color' }, ExpressionAttributeValues: { ':c': 'red' } };

// The first two filters mean the same, once as a bare OR and once already in parentheses, since
// the filter has to be combined with other conditions. The query's filter is true for each entry
// of the index, which lacks visits, but false for the stored items; it must not keep a from being
// updated. In the last case both items meet the user's own condition, 1 < 3 and 2 < 3, so only the
// color can hold b back.
test.each<{ request: string; source: Partial<BulkUpdateSource>; condition?: string }>([
  { request: 'a filter', source: { params: { TableName: '', FilterExpression: '#c = :c OR #c = :c', ...red } } },
  { request: 'a filter in a group', source: { params: { TableName: '', FilterExpression: '(#c = :c)', ...red } } },
  {
    request: 'a key of an index, whose filter sees no other attributes',
    source: {
      operationType: 'QUERY',
      params: {
        TableName: '',
        IndexName: 'byColor',
        KeyConditionExpression: '#c = :c',
        FilterExpression: 'attribute_not_exists(#v)',
        ExpressionAttributeNames: { '#c': 'color', '#v': 'visits' },
        ExpressionAttributeValues: { ':c': 'red' },
      },
    },
  },
  {
    request: 'a filter besides a condition of the user',
    source: { params: { TableName: '', FilterExpression: '(#c = :c)', ...red } },
    condition: '#m1 < :m1',
  },
])('an item that changed after it was found is left alone: $request', async ({ source, condition }) => {
  const items = [
    { id: 'a', visits: 1, color: 'red' },
    { id: 'b', visits: 2, color: 'urgent' },
  ];
  const { name, scan, update, stored, left } = await tableWith(items, byColor);
  const { operationType, params } = { ...scan, ...source };
  // The reply claims that both items match, although b is stored as urgent. This is what the
  // updater would have seen had b changed its color just after the search.
  const foundBefore = { reply: { Items: items.map(({ id }) => ({ id: { S: id } })) }, times: 1 };
  session.server.script(operationType === 'QUERY' ? 'Query' : 'Scan', foundBefore);
  const request = {
    source: { operationType, params: { ...params, TableName: name } },
    UpdateExpression: 'SET #m1 = :m1',
    ConditionExpression: condition,
    ExpressionAttributeNames: { '#m1': 'visits' },
    ExpressionAttributeValues: { ':m1': 3 },
  };
  expect(await update(request)).toMatchObject({ updated: 1, skipped: 1, failed: 0, total: 2 });
  // Sorted by visits, b with 2 now comes before a with 3.
  expect(await stored()).toEqual([items[1], { ...items[0], visits: 3 }]);
  // An item that no longer matches is not offered to be sent again.
  expect(left()).toEqual([]);

  // The rest of an edit may come much later.
  expect(await update({ ...request, keys: [{ id: 'b' }] })).toMatchObject({ updated: 0, skipped: 1, total: 1 });
});

// Fifteen images of 300,000 characters make 4.5 million, and a message takes about 2 million, so
// six fit and a seventh begins the next one. The limit in the test is somewhat higher because the
// rest of the event comes on top of the images.
test('images that would be too large for one message come in several', async () => {
  const { update, progress, changes } = await tableWith(numbered(15, { text: 'x'.repeat(300_000) }));
  expect(await update({})).toMatchObject({ updated: 15 });
  expect(changes().every(({ before }) => String(before?.text).length === 300_000)).toBe(true);
  expect(Math.max(...progress().map(event => JSON.stringify(event).length))).toBeLessThan(2_100_000);
});

// The three faults differ in what may follow. Throttled calls are repeated until they succeed, so
// nothing is left. A refused item was certainly not changed and can be sent again. After a lost
// answer the update may have happened, so the item counts as unanswered and is not offered.
test.each([
  {
    fault: 'a refusal for the rate',
    answer: { error: { code: 'ProvisionedThroughputExceededException' }, times: 4 },
    result: { updated: 3, failed: 0 },
    left: 0,
  },
  {
    fault: 'an item that cannot be updated',
    answer: { error: { code: 'ValidationException', message: 'Not a number' }, times: 1 },
    result: { updated: 2, failed: 1, failures: [{ error: { message: 'Not a number' }, conditionFailed: false }] },
    left: 1,
  },
  {
    fault: 'a lost answer',
    answer: { cut: 'after', times: 1 } as const,
    result: {
      updated: 2,
      failed: 1,
      unanswered: 1,
      failures: [{ error: { message: expect.stringMatching(/\. The update may have succeeded\. Refresh the item/) } }],
    },
    left: 0,
  },
])('$fault ends nothing but itself, and only what was refused can be sent again', async ({ answer, result, left }) => {
  // One update at a time makes sure that the scripted faults fall on the same item when a call is
  // repeated.
  const table = await tableWith(numbered(3));
  session.server.script('UpdateItem', answer);
  expect(await table.update({ concurrency: 1 })).toMatchObject({ ...result, total: 3 });
  expect(table.left()).toHaveLength(left);
});

test('a table that answers no more is left alone, and the result says how far it came', async () => {
  const { update, stored, changes, left } = await tableWith(numbered(50));
  let calls = 0;
  // Lets ten updates through and cuts the next three before the server acts on them. Three such
  // failures in a row end the run.
  session.server.script('UpdateItem', { cut: 'before', times: 3, when: () => ++calls > 10 });
  const result = await update({ concurrency: 1 });
  expect(result).toMatchObject({
    total: 50,
    updated: 10,
    failed: 3,
    error: {
      message: expect.stringMatching(/^The update stopped, because several requests in a row failed: /),
    },
  });
  expect((await stored()).filter(item => item.seen)).toHaveLength(changes().length);

  // Of 50 items 10 are done and 3 have an unknown outcome, so 37 are left to send. Afterwards 47
  // are updated, and the three unanswered ones remain for the user to look at.
  expect(await update({ keys: left() })).toMatchObject({ total: 37, updated: 37 });
  expect((await stored()).filter(item => item.seen)).toHaveLength(47);
});

test('cancelling keeps what was done, and reports all of it', async () => {
  const { name, update, stored, changes, cancel } = await tableWith(numbered(200));
  // Counts the calls that carry a key of this table, which are its updates, and is true at the
  // 30th.
  const isThird = () => session.server.calls.filter(({ input }) => input.TableName === name && input.Key).length === 30;
  // The condition doubles as the trigger: it cancels the run when the 30th update arrives. The
  // promise it gets counts as true, so this same call is also held for 50 ms and is under way
  // while the run ends.
  session.server.script('UpdateItem', { delayMs: 50, times: 1, when: () => isThird() && Boolean(cancel()) });
  const result = await update({});
  expect(result).toMatchObject({ total: 200, cancelled: true, failed: 0 });
  // The exact number depends on how many updates ran side by side, so only a range is checked.
  // What matters is that each finished one is reported and stored, including those that were under
  // way.
  expect(result.updated).toBeGreaterThan(20);
  expect(result.updated).toBeLessThan(60);
  expect(changes()).toHaveLength(result.updated);
  expect((await stored()).filter(item => item.seen)).toHaveLength(result.updated);

  // Another page asks for the writes it may have missed. The record must count the items that were
  // never sent as failed, and must hold the same ids, in the same order, as the events did.
  await session.send('RECENT_WRITES_REQUEST', { pageId: 'next', upTo: 0 });
  const recent = session.eventsOn('RECENT_WRITES_RESULT').filter(({ tablePath }) => tablePath.endsWith(`#${name}`));
  expect(recent[0]).toMatchObject({ total: 200, saved: result.updated, failed: 200 - result.updated });
  expect(recent.flatMap(({ results }) => results.map(({ id }) => id))).toEqual(changes().map(({ id }) => id));
});

test('no item is updated while the browser is too far behind to hear of it', async () => {
  const { name, stored } = await tableWith(numbered(9));
  let takeAll = () => {};
  // Keeps hold of the resolver, so that the test decides when the browser has caught up.
  const room = new Promise<void>(resolve => {
    takeAll = resolve;
  });
  // The report asks hasRoom on the send function itself, so the mock needs it as a member.
  const send = Object.assign(vi.fn(), { hasRoom: () => room });
  const update = handleBulkUpdateRequest(send, session.store)({} as MessageEvent, {
    action: 'update',
    requestId: 'behind',
    tablePath: `local#eu-west-1#${name}`,
    keys: numbered(9),
    UpdateExpression: 'SET seen = :yes',
    ExpressionAttributeValues: { ':yes': true },
  });
  // The run has entered its updating phase, so from here on only the missing room holds the
  // updates back.
  await expect.poll(() => send.mock.lastCall?.[1]).toMatchObject({ phase: 'updating' });
  expect((await stored()).some(item => item.seen)).toBe(false);
  takeAll();
  expect(await update).toMatchObject({ updated: 9 });
});

test('nothing is updated when the collection is cancelled, and a running id is refused to others', async () => {
  const { name, scan, update, stored, cancel } = await tableWith(numbered(9));
  // Only a request for a second page hangs. The first page, scripted next, holds one item and says
  // that there is more, so the run is caught in the middle of collecting.
  session.server.script('Scan', { hang: 'before', times: 1, when: ({ input }) => Boolean(input.ExclusiveStartKey) });
  session.server.script('Scan', {
    reply: { Items: [{ id: { S: 'i1' } }], LastEvaluatedKey: { id: { S: 'i1' } } },
    times: 1,
  });
  const run = update({ source: scan });
  // Waits until the second page has been asked for; a cancellation before that would not test the
  // hanging request.
  await expect
    .poll(() => session.server.calls.filter(({ input }) => input.TableName === name).at(-1)?.input)
    .toHaveProperty('ExclusiveStartKey');
  // Has the same request id as the run that is still collecting. Two runs under one id could not
  // be told apart by their events, nor cancelled singly.
  expect(await update({})).toMatchObject({ error: { code: 'DUPLICATE_REQUEST' } });
  expect(await cancel()).toMatchObject({ cancelled: true });
  // The item found so far counts in the total, but updating never began.
  expect(await run).toMatchObject({ total: 1, updated: 0, cancelled: true });
  expect((await stored()).filter(item => item.seen)).toEqual([]);
  // The run is over and its id is free, so there is nothing left to cancel.
  expect(await cancel()).toMatchObject({ cancelled: false });
});

// Each request spoils one member of an otherwise complete one. An explicit undefined as source
// removes the default scan, which leaves neither keys nor a source. The refusal comes as an
// ordinary result with updated 0 and an error, not as a rejected promise.
test.each([
  { request: { requestId: '' }, message: 'The request has no requestId.' },
  { request: { UpdateExpression: ' ' }, message: 'Add at least one update clause.' },
  { request: { source: undefined }, message: 'Nothing to update: pass keys or a scan/query source.' },
  { request: { source: { operationType: 'DROP' } }, message: 'Unsupported source operation "DROP".' },
  {
    request: { tablePath: 'local#eu-west-1#Gone' },
    message: 'Table "local#eu-west-1#Gone" is not available. Reload the profile and try again.',
  },
])('a request is refused with "$message"', async ({ request, message }) => {
  const { update } = await tableWith([]);
  expect(await update(request as Partial<BulkUpdateStart>)).toMatchObject({ updated: 0, error: { message } });
});
