/*
 * Runs fetch requests through a whole table session, with a scriptable server in place of the
 * service, and checks the events that come back. Helpers build a request with an id of its own,
 * send it and collect the pages or the error that belong to it. The tests cover paging with
 * pauses, the reasons for which a stream ends, statements, consistent reads and the reporting of
 * failures.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { startTableSession, type TableSession } from '../../../../test/support/tableSession';
import type { FetchDataRequest, FetchDataResult } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { mfaSessionExpiredError } from '../../connections/credentials/mfaSession';
import { AuthRequiredError } from '../../connections/credentials/refresh/AuthRequiredError';
import { toFetchError } from './toFetchError';

/**
 * One session serves the whole file, so its events and server calls pile up from test to test.
 * Tests therefore filter events by request or compare with earlier counts.
 */
let session: TableSession;
let orders: string;

beforeAll(async () => {
  session = await startTableSession();
  orders = await session.createTable('Orders', numberedItems(10));
});

afterAll(() => session.dispose());

/**
 * The index makes each item unique and lets a test put items back into order.
 */
function numberedItems(count: number): Item[] {
  return Array.from({ length: count }, (_, index) => ({ id: `item ${index}`, index }));
}

/**
 * Numbers the requests, so that their ids differ throughout the session.
 */
let requests = 0;

/** A scan of the orders in pages of two items, unless it says otherwise. */
function requestFor(changes: Partial<FetchDataRequest> = {}) {
  requests += 1;
  const streamId = `stream ${requests}`;
  const params = { TableName: 'Orders', Limit: 2 };
  const request = { tablePath: orders, key: 'tab', operationType: 'SCAN', params, ...changes } as const;
  // The ids come after the changes, so a test cannot override them by accident.
  return { ...request, requestKey: streamId, streamId };
}

/**
 * Events of earlier requests stay in the session; the key picks those of this one.
 */
function pagesOf({ requestKey }: FetchDataRequest): FetchDataResult[] {
  return session.eventsOn('FETCH_DATA_RESULT').filter(page => page.requestKey === requestKey);
}

/** All pages of a request that goes well, once the last one has come. */
async function fetch(changes?: Partial<FetchDataRequest>): Promise<FetchDataResult[]> {
  const request = requestFor(changes);
  await session.send('FETCH_DATA_REQUEST', request);
  // Before the first page this is undefined, so polling goes on. A request that fails sends no
  // last page and lets the poll run out.
  await expect.poll(() => pagesOf(request).at(-1)?.willStreamMore, { interval: 5 }).toBe(false);
  return pagesOf(request);
}

/**
 * Waits for the error of this very request, and makes sure that no page came with it.
 */
async function failureOf(changes?: Partial<FetchDataRequest>) {
  const request = requestFor(changes);
  await session.send('FETCH_DATA_REQUEST', request);
  const { error } = await session.eventOn('FETCH_DATA_ERROR', ({ requestKey }) => requestKey === request.requestKey);
  expect(pagesOf(request)).toEqual([]);
  return error;
}

test('no item comes twice or is left out in a thousand pages with pauses between them', {
  timeout: 60_000,
}, async () => {
  // With one item a page this makes more than a thousand pages. Each round reads at least 300
  // before its pause, so the fourth round at the latest reaches the end.
  const items = numberedItems(1_010);
  const tablePath = await session.createTable('Many', items);
  const received: Item[] = [];
  let ExclusiveStartKey: Item | undefined;
  do {
    const params = { TableName: 'Many', Limit: 1, ExclusiveStartKey };
    const isPaginatedData = received.length > 0;
    // The default limit of 250 pages would end each stream before the pause at 300.
    const request = requestFor({ tablePath, params, isPaginatedData, maxStreamPages: 5_000 });
    await session.send('FETCH_DATA_REQUEST', request);
    await vi.waitFor(
      () => {
        const pages = pagesOf(request);
        // The second condition covers the last round, which has fewer than 300 pages left.
        expect(pages.length >= 300 || pages.at(-1)?.willStreamMore === false).toBe(true);
      },
      { timeout: 30_000, interval: 3 },
    );
    await session.send('PAUSE_STREAM_REQUEST', request.streamId);
    const pages = pagesOf(request);
    // The first page of the first request is the only one that does not continue earlier data.
    expect(pages.every((page, index) => page.isPaginatedData === (isPaginatedData || index > 0))).toBe(true);
    // Gives a page that might slip through after the pause time to arrive; the count must not
    // grow.
    await wait(20);
    expect(pagesOf(request)).toHaveLength(pages.length);
    received.push(...pages.flatMap(({ data }) => data.Items ?? []));
    // The next round starts after the last page that was delivered. A page read but not sent would
    // otherwise leave a gap.
    ExclusiveStartKey = pages.at(-1)?.data.LastEvaluatedKey;
  } while (ExclusiveStartKey);
  // A scan returns items in no useful order, so they are sorted before the comparison. Both a
  // doubled and a missing item would make the lists differ.
  const byIndex = (a: Item, b: Item) => Number(a.index) - Number(b.index);
  expect(received.sort(byIndex)).toEqual(items);
});

describe('a stream ends', () => {
  // No order has a `colour`, so this filter lets the service scan items without matching any.
  const nothing = { FilterExpression: 'attribute_exists(colour)' };

  // The orders are ten items read in pages of two, so totals grow in steps of two: a limit of 3
  // matched items ends at 4, and one of 5 scanned items at 6. Limits that are text, zero or
  // negative give way to the defaults, which ten items do not reach. The query's `bytes` is the
  // length of its items as JSON, here 27.
  test.each<[string, Partial<FetchDataRequest>, Partial<FetchDataResult['stats']>]>([
    ['when all items have come', {}, { stopReason: 'complete', matchedItems: 10, scannedItems: 10 }],
    [
      'with the page that reaches the number of items',
      { streamSize: 3 },
      { stopReason: 'item-limit', stopLimit: 3, pages: 2, matchedItems: 4 },
    ],
    ['after so many pages', { maxStreamPages: 2 }, { stopReason: 'page-limit', stopLimit: 2, pages: 2 }],
    [
      'after so many items that did not match',
      { maxScannedItems: 5, params: { TableName: 'Orders', Limit: 2, ...nothing } },
      { stopReason: 'scanned-item-limit', stopLimit: 5, scannedItems: 6, matchedItems: 0 },
    ],
    ['after one page when streaming is off', { disableStream: true }, { stopReason: 'streaming-disabled', pages: 1 }],
    [
      'at its own limits when those of the request are none',
      { streamSize: '1', maxStreamPages: 0, maxScannedItems: -1 } as never,
      { stopReason: 'complete', matchedItems: 10 },
    ],
    [
      'a query like a scan',
      {
        operationType: 'QUERY',
        params: {
          TableName: 'Orders',
          KeyConditionExpression: 'id = :id',
          ExpressionAttributeValues: { ':id': 'item 3' },
        },
      },
      { stopReason: 'complete', pages: 1, matchedItems: 1, bytes: '[{"id":"item 3","index":3}]'.length },
    ],
  ])('%s', async (_when, request, stats) => {
    const pages = await fetch(request);
    expect(pages.at(-1)?.stats).toMatchObject(stats);
    // The id '-1' marks a single page that cannot be paused, and must appear just when streaming
    // is off.
    expect(pages.at(-1)?.streamId === '-1').toBe(request.disableStream === true);
    // Pages before the last one announce more and give no reason to stop.
    expect(pages.slice(0, -1).every(page => page.willStreamMore && !page.stats.stopReason)).toBe(true);
  });

  test('with the page during which its time ran out', async () => {
    // The answer takes 30 ms and the stream may last 25, so the time is up with the first page.
    // Its two items are still delivered.
    session.server.script('Scan', { times: 1, delayMs: 30 });
    const pages = await fetch({ maxStreamDurationMs: 25 });
    expect(pages).toMatchObject([{ data: { Count: 2 }, stats: { stopReason: 'time-limit', stopLimit: 25 } }]);
  });

  test('when the service sends it in circles', async () => {
    // Both answers name the same next place. After the first it is new and the stream goes on;
    // after the second it is known and the stream ends.
    const reply = { Items: [], LastEvaluatedKey: { id: { S: 'item 1' } } };
    session.server.script('Scan', { times: 2, reply });
    expect((await fetch()).map(({ stats }) => stats.stopReason)).toEqual([undefined, 'repeated-token']);
  });
});

test('a stream that is paused while it waits for an answer sends nothing, not even an error', async () => {
  // The server takes the request but does not answer it, which holds the stream in the middle of a
  // read.
  session.server.script('Scan', { times: 1, hang: 'before' });
  const calls = session.server.calls.length;
  const request = requestFor();
  await session.send('FETCH_DATA_REQUEST', request);
  // The pause must come after the request has reached the server, or the test would not cover a
  // read under way.
  await expect.poll(() => session.server.calls.length).toBeGreaterThan(calls);
  await session.send('PAUSE_STREAM_REQUEST', request.streamId);
  await wait(100);
  expect(pagesOf(request)).toEqual([]);
  expect(session.eventsOn('FETCH_DATA_ERROR').filter(({ requestKey }) => requestKey === request.requestKey)).toEqual(
    [],
  );
  // One call more than before shows that the paused read was not tried again.
  expect(session.server.calls).toHaveLength(calls + 1);
  // The script applied once, so a new stream reads the ten orders as usual.
  expect((await fetch()).at(-1)?.stats.matchedItems).toBe(10);
});

test('the pages of a statement follow one another by its tokens', async () => {
  // The first answer also carries a key of the service, which must not reach the page: its place
  // is taken by the token, wrapped as `{ sql: 'second' }`.
  const reply = ({ input }: { input: { NextToken?: unknown } }) =>
    input.NextToken === 'second'
      ? { Items: [{ id: { S: 'b' } }] }
      : { Items: [{ id: { S: 'a' } }], NextToken: 'second', LastEvaluatedKey: { id: { S: 'a' } } };
  // Two answers serve the stream that reads from the beginning, the third the one that starts at
  // the token.
  session.server.script('ExecuteStatement', { times: 3, reply });
  const sql = 'SELECT id FROM "Orders"';
  const pages = await fetch({ sql });
  expect(pages.map(({ data }) => data)).toEqual([
    { Items: [{ id: 'a' }], NextToken: 'second', LastEvaluatedKey: { sql: 'second' } },
    { Items: [{ id: 'b' }] },
  ]);
  // `sqlNextToken` lets a new request begin where an earlier one stopped, so only the second page
  // comes.
  expect(await fetch({ sql, sqlNextToken: 'second' })).toMatchObject([{ data: { Items: [{ id: 'b' }] } }]);
});

test('a consistent read is one wherever the service can promise it', async () => {
  // Table and indexes share the partition key `id` and differ in their sort key, as a local index
  // requires.
  const keyOf = (RANGE: string) => [
    { AttributeName: 'id', KeyType: 'HASH' as const },
    { AttributeName: RANGE, KeyType: 'RANGE' as const },
  ];
  const indexBy = (attribute: string) => ({
    IndexName: `by-${attribute}`,
    KeySchema: keyOf(attribute),
    Projection: { ProjectionType: 'ALL' as const },
  });
  const tablePath = await session.createTable('Indexed', [], {
    AttributeDefinitions: ['id', 'day', 'size'].map(AttributeName => ({ AttributeName, AttributeType: 'S' })),
    KeySchema: keyOf('day'),
    LocalSecondaryIndexes: [indexBy('size')],
    GlobalSecondaryIndexes: [{ ...indexBy('day'), IndexName: 'global' }],
  });
  // Local indexes are recognised by the table's description, so it is asked for before the reads.
  await session.tableAt(tablePath).describeTable();
  const isConsistent = async (request: Partial<FetchDataRequest>) => {
    await fetch({ tablePath, isConsistent: true, ...request });
    // Looks at what the server received last, since the pages themselves do not tell how they were
    // read.
    return session.server.calls.at(-1)?.input.ConsistentRead === true;
  };
  const TableName = 'Indexed';
  expect(await isConsistent({ params: { TableName } })).toBe(true);
  expect(await isConsistent({ params: { TableName }, isConsistent: false })).toBe(false);
  expect(await isConsistent({ params: { TableName, IndexName: 'by-size' } })).toBe(true);
  expect(await isConsistent({ params: { TableName, IndexName: 'global' } })).toBe(false);
  expect(await isConsistent({ sql: 'SELECT * FROM "Indexed"' })).toBe(true);
  // For a statement the index comes from its text, where it follows the table's name.
  expect(await isConsistent({ sql: 'SELECT * FROM "Indexed"."global"' })).toBe(false);
});

describe('a table that cannot be read', () => {
  test('is reported with the reason of the service', async () => {
    session.server.script('Scan', { times: 1, error: { code: 'AccessDeniedException', message: 'No access' } });
    expect(await failureOf()).toMatchObject({ code: 'AccessDeniedException', message: 'No access', statusCode: 400 });
    // An unknown operation is refused before the service is asked, so this error has the program's
    // own message.
    expect(await failureOf({ operationType: 'DROP' as never })).toMatchObject({ message: 'Unknown operation type!' });
  });

  test('stays loaded when a statement only misspelt its name', async () => {
    // The service did not find "Oders", which says nothing about the table the request was sent
    // for. That one must stay in the store.
    expect(await failureOf({ sql: 'SELECT * FROM "Oders"' })).toMatchObject({ code: 'ResourceNotFoundException' });
    expect(session.tableAt(orders)).toBeDefined();
  });

  // The first request after the deletion still reaches the service and learns that the table is
  // gone, which removes it from the store. The next one fails already at the lookup, with
  // `TABLE_NOT_FOUND`, and so does a fetch.
  test('is looked for again when it was deleted', async () => {
    const tablePath = await session.createTable('Short');
    await session.send('TABLE_DETAILS_REQUEST', { tablePath, key: 'tab' });
    expect(session.eventsOn('TABLE_DETAILS_RESULT')).toMatchObject([
      { path: tablePath, key: 'tab', Table: { TableName: 'Short' }, TimeToLiveDescription: {} },
    ]);
    await session.tableAt(tablePath).deleteTable();
    await session.send('TABLE_DETAILS_REQUEST', { tablePath, key: 'tab' });
    expect(session.store.getTableByPath(tablePath)).toBeUndefined();
    await session.send('TABLE_DETAILS_REQUEST', { tablePath, key: 'tab' });
    // The first result, from before the deletion, is left out of the comparison.
    expect(session.eventsOn('TABLE_DETAILS_RESULT').slice(1)).toMatchObject([
      { path: tablePath, key: 'tab', error: { code: 'ResourceNotFoundException' } },
      { path: tablePath, key: 'tab', error: { name: 'TableNotFoundError', code: 'TABLE_NOT_FOUND' } },
    ]);
    expect(await failureOf({ tablePath })).toMatchObject({ code: 'TABLE_NOT_FOUND' });
    // Waits for the region to be listed again, which follows from a table that is no longer found.
    await session.eventOn('REGION_RESULT');
  });

  // These failures go straight to `toFetchError`, without a request. The one about a certificate
  // names no profile or region, yet both are expected in the result. In the last case "ssl" is
  // merely part of a table's name, so the code of the refusal must survive.
  test.each([
    [
      'says who must sign in',
      new AuthRequiredError({
        profileName: 'dev',
        method: 'mfa',
        mfaSerial: 'arn:x',
        error: mfaSessionExpiredError('dev'),
      }),
      {
        code: 'AUTH_REQUIRED',
        profileName: 'dev',
        method: 'mfa',
        mfaSerial: 'arn:x',
        cause: { code: 'AWS_MFA_REQUIRED' },
      },
    ],
    [
      'tells untrusted certificates',
      Object.assign(new Error('self-signed certificate'), { code: 'DEPTH_ZERO_SELF_SIGNED_CERT' }),
      { code: 'AWS_TLS_ERROR', profile: 'local', region: 'eu-west-1' },
    ],
    [
      'takes no refusal for a matter of certificates',
      Object.assign(new Error('No access to ssl-orders'), { code: 'AccessDeniedException', statusCode: 400 }),
      { code: 'AccessDeniedException', message: 'No access to ssl-orders' },
    ],
  ])('%s', (_what, failure, expected) => {
    expect(toFetchError(failure, orders)).toMatchObject(expected);
  });
});
