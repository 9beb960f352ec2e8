/*
 * Takes tables through their life by the messages that a page would send, against a session shared
 * by all tests. The first test creates a table, writes, reads, changes, exports and drops it, each
 * step building on what the last one left. The others look at the edges: an answer that got lost,
 * what the log may contain, and payloads that are malformed. Events of earlier tests stay in the
 * session, so later ones pick theirs by request key or take the last.
 */
import { readFile } from 'node:fs/promises';
import { inspect } from 'node:util';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startTableSession, type TableSession } from '../../../test/support/tableSession';
import type { ItemOperation, ItemWrite } from '../../shared/protocol/tables';
import { type Item, parseLosslessJson } from '../../shared/values';
import { logger } from '../logging/logger';

const TableName = 'Orders';
/**
 * Profile, region and table name, joined by '#'.
 */
const tablePath = `local#eu-west-1#${TableName}`;
let session: TableSession;

beforeAll(async () => {
  session = await startTableSession();
});

afterAll(() => session.dispose());

/**
 * The path is that of Orders. Tests with another table spread the result and set their own path
 * after it.
 */
function operation(id: string, write: ItemWrite): ItemOperation {
  return { tablePath, id, startDate: '0.00', isLoading: true, ...write };
}

/** Numbers, sets and names that are easily lost on the way. */
const precious: Item = {
  id: 'precious',
  long: { $number: '12345678901234567890123456789012345678' },
  fraction: { $number: '-0.12345678901234567890123456789012345678' },
  bytes: { $binary: 'AAH/' },
  sets: [{ $set: ['a', 'b'] }, { $set: [1, 2.5] }, { $set: [{ $binary: 'AA==' }] }],
  empty: '',
  nothing: null,
  // Computed, or they would set the prototype.
  ['__proto__']: { ['__proto__']: 'kept' },
};

/**
 * Reads the whole table by a scan in pages and gives its items by id. The random key tells the
 * pages of this read from those of earlier ones, since the session keeps them all.
 */
async function readAll(): Promise<Map<string, Item>> {
  const requestKey = String(Math.random());
  const params = { TableName, Limit: 2 };
  const request = { tablePath, key: 'tab', requestKey, streamId: requestKey, operationType: 'SCAN', params } as const;
  await session.send('FETCH_DATA_REQUEST', request);
  // The last page is the one that announces no more, so after it the list of pages is complete.
  await session.eventOn('FETCH_DATA_RESULT', page => page.requestKey === requestKey && !page.willStreamMore);
  const pages = session.eventsOn('FETCH_DATA_RESULT').filter(page => page.requestKey === requestKey);
  const items = pages.flatMap(({ data }) => data.Items ?? []);
  // Five items at two a page come as 2, 2 and 1. With four items a third, empty page is expected,
  // since DynamoDB names a key to go on from when a page reaches its limit.
  expect(pages.length).toBeGreaterThan(items.length / 2);
  return new Map(items.map(item => [String(item.id), item]));
}

test('a table lives from its creation to its end by messages alone', async () => {
  await session.send('CREATE_TABLE_REQUEST', {
    profile: 'local',
    region: 'eu-west-1',
    tablePath,
    params: {
      TableName,
      AttributeDefinitions: [{ AttributeName: 'id', AttributeType: 'S' }],
      KeySchema: [{ AttributeName: 'id', KeyType: 'HASH' }],
      BillingMode: 'PAY_PER_REQUEST',
    },
  });
  expect(session.eventsOn('CREATE_TABLE_ERROR')).toEqual([]);
  expect(session.eventsOn('CREATE_TABLE_SUCCESS')).toMatchObject([{ TableDescription: { TableName } }]);

  const items = [precious, ...['a', 'b', 'c', 'd'].map(id => ({ id, total: 1 }))];
  const puts = items.map(Item => operation(String(Item.id), { operationType: 'PUT', params: { TableName, Item } }));
  await session.send('ITEM_OPERATION_REQUESTS', puts);
  const stored = await readAll();
  expect([...stored.keys()].sort()).toEqual(['a', 'b', 'c', 'd', 'precious']);
  // A JavaScript number holds about 17 digits, so the 38 digits of these values survive only if no
  // step turns them into one.
  expect(stored.get('precious')).toEqual(precious);

  // DynamoDB reserves the word total, so expressions can use it only through a placeholder. Two
  // writes below share this one.
  const total = { ExpressionAttributeNames: { '#total': 'total' } };
  await session.send('ITEM_OPERATION_REQUESTS', [
    operation('change', {
      operationType: 'UPDATE',
      params: {
        TableName,
        Key: { id: 'a' },
        UpdateExpression: 'SET #total = :new',
        ...total,
        ExpressionAttributeValues: { ':new': 2 },
      },
    }),
    operation('delete', { operationType: 'DELETE', params: { TableName, Key: { id: 'b' } } }),
  ]);
  // Attributes holds the item as it was before the write: the change to 2 answers with 1. The
  // requests did not ask for this.
  expect(session.eventsOn('ITEM_OPERATION_RESULTS').at(-1)).toMatchObject([
    { id: 'change', result: { Attributes: { id: 'a', total: 1 } } },
    { id: 'delete', result: { Attributes: { id: 'b', total: 1 } } },
  ]);

  // The condition expects a total of 1, but the update above has made it 2, so the write is
  // refused.
  const conflicting = {
    TableName,
    Item: { id: 'a', total: 3 },
    ConditionExpression: '#total = :old',
    ...total,
    ExpressionAttributeValues: { ':old': 1 },
  };
  await session.send('ITEM_OPERATION_REQUEST', operation('late', { operationType: 'PUT', params: conflicting }));
  // Besides the error the page gets the item as stored and the paths that differ, here 2 on the
  // server against the attempted 3.
  expect(session.eventsOn('ITEM_OPERATION_RESULT')).toMatchObject([
    {
      id: 'late',
      error: {
        code: 'ConditionalCheckFailedException',
        conditionalConflict: {
          conflicts: [{ serverItem: { total: 2 }, diff: [{ path: '$.total', serverValue: 2, attemptedValue: 3 }] }],
        },
      },
    },
  ]);

  // Four items are left, as 'b' was deleted, and the refused write has not changed 'a'.
  const left = await readAll();
  expect([...left.values()]).toEqual(expect.arrayContaining([precious, { id: 'a', total: 2 }]));
  const fileName = session.home.path('orders.json');
  await session.send('SAVE_RESULTS_REQUEST', {
    requestId: 'save',
    fileName,
    format: 'json',
    items: [...left.values()],
  });
  // Read back losslessly, the file must give the same items in the same order.
  expect(parseLosslessJson(await readFile(fileName, 'utf8'))).toEqual([...left.values()]);

  await session.send('DELETE_TABLE_REQUEST', { tablePath, requestId: 'drop' });
  expect(session.eventsOn('DELETE_TABLE_RESULT')).toMatchObject([{ data: { TableDescription: { TableName } } }]);
  // The dropped table must be reported as not found, not answered from what was known of it
  // before.
  await session.send('FETCH_DATA_REQUEST', { tablePath, key: 'tab', requestKey: 'gone', operationType: 'SCAN' });
  expect(session.eventsOn('FETCH_DATA_ERROR')).toMatchObject([{ error: { code: 'TABLE_NOT_FOUND' } }]);
});

test('a deletion whose answer got lost is not said to have failed for certain', async () => {
  const lost = await session.createTable('Lost');
  // The connection breaks after the request was received, so the client cannot know whether the
  // table was deleted.
  session.server.script('DeleteTable', { times: 1, cut: 'after' });
  await session.send('DELETE_TABLE_REQUEST', { tablePath: lost, requestId: 'lost' });
  const message = expect.stringMatching(/broke off\. The change may have been made all the same\.$/);
  expect(session.eventsOn('DELETE_TABLE_RESULT').at(-1)).toMatchObject({ error: { message } });
});

test('the log tells what was done to which table, and no value of an item, a filter or a statement', async () => {
  // The spies still call the real logger. They are set before the first request, so that no line
  // is missed.
  const logs = (['info', 'warn', 'error'] as const).map(level => vi.spyOn(logger, level));
  const people = await session.createTable('People');
  // One marker word stands for private data. It goes in as an item's id, a filter value, a number
  // and part of a statement, so one search finds a leak from any of them.
  const params = { TableName: 'People', Item: { id: 'PRIVATE' } };
  await session.send('ITEM_OPERATION_REQUEST', {
    ...operation('write 1', { operationType: 'PUT', params }),
    tablePath: people,
  });
  // The item exists by now, so of the two writes below the first replaces it and the second fails
  // its condition.
  const conflict = { ...params, ConditionExpression: 'attribute_not_exists(id)' };
  const operations = [params, conflict].map(write => operation('write 2', { operationType: 'PUT', params: write }));
  await session.send(
    'ITEM_OPERATION_REQUESTS',
    operations.map(write => ({ ...write, tablePath: people })),
  );
  expect(session.eventsOn('ITEM_OPERATION_RESULTS').at(-1)?.[1]?.error?.code).toBe('ConditionalCheckFailedException');

  const tab = { tablePath: people, key: 'tab', operationType: 'SCAN' } as const;
  const filter = { TableName: 'People', FilterExpression: 'id = :id' };
  // The first value is a proper filter. The second claims to be a number without being one, so
  // read 1 fails.
  const filters = ['PRIVATE', { $number: 'PRIVATE' }].map(value => ({
    ...filter,
    ExpressionAttributeValues: { ':id': value },
  }));
  // No operator stands between id and the text, so this statement fails wherever it is run.
  const sql = `SELECT * FROM "People" WHERE id 'PRIVATE'`;
  for (const [index, read] of [...filters.map(values => ({ params: values })), { sql }].entries()) {
    await session.send('FETCH_DATA_REQUEST', { ...tab, ...read, requestKey: `read ${index}` });
  }
  await session.eventOn('FETCH_DATA_RESULT', ({ requestKey }) => requestKey === 'read 0');
  for (const failed of ['read 1', 'read 2']) {
    const { error } = await session.eventOn('FETCH_DATA_ERROR', ({ requestKey }) => requestKey === failed);
    // The page may see the value, as it sent it. Only the log must not hold it.
    expect(error.message).toContain('PRIVATE');
  }
  await session.invoke('EXECUTE_STATEMENT_REQUEST', { tablePath: people, requestId: 'run', statements: [sql] });

  // By default inspect cuts off objects that are nested more than two levels deep, and a value
  // further down would go unnoticed.
  const text = inspect(
    logs.map(({ mock }) => mock.calls),
    { depth: null },
  );
  // These two make sure that something was logged, as an empty log would pass the last check too.
  expect(text).toContain(people);
  expect(text).toContain('write 1');
  expect(text).not.toContain('PRIVATE');
});

test('nothing that a page sends makes a handler fail, and a wrong operation does not hold up the others', async () => {
  const logs = vi.spyOn(logger, 'error');
  const requests = [
    'TABLE_DETAILS_REQUEST',
    'FETCH_DATA_REQUEST',
    'PAUSE_STREAM_REQUEST',
    'ITEM_OPERATION_REQUEST',
    'ITEM_OPERATION_REQUESTS',
    'SAVE_RESULTS_REQUEST',
    'CREATE_TABLE_REQUEST',
    'DELETE_TABLE_REQUEST',
  ] as const;
  // From nothing at all to members of the wrong type. Some carry the marker, so that the log can
  // be searched for it afterwards.
  const payloads = [undefined, null, 5, 'PRIVATE', [null], {}, { tablePath: { a: 'PRIVATE' }, params: 'PRIVATE' }];
  for (const payload of payloads) {
    // A handler that threw would make this await reject and fail the test.
    for (const channel of requests) await session.send(channel, payload as never);
    const answer = await session.invoke('EXECUTE_STATEMENT_REQUEST', payload as never);
    expect(answer.error?.code).toBe('INVALID_REQUEST');
  }
  expect(inspect(logs.mock.calls, { depth: null })).not.toContain('PRIVATE');

  const drinks = await session.createTable('Drinks');
  const put = operation('right', { operationType: 'PUT', params: { TableName: 'Drinks', Item: { id: 'tea' } } });
  // Its outer form is accepted, but the null inside makes it fail while it is being carried out.
  const transaction = { operationType: 'TRANSACT_WRITE', params: { TransactItems: [null] } } as never;
  // One operation is refused for its form, one breaks when run, and one is in order. The results
  // keep this order, and the last succeeds in spite of the two before it.
  const operations = [{ id: 'wrong' } as never, operation('odd', transaction), put];
  await session.send(
    'ITEM_OPERATION_REQUESTS',
    operations.map(write => ({ ...write, tablePath: drinks })),
  );
  expect(session.eventsOn('ITEM_OPERATION_RESULTS').at(-1)).toMatchObject([
    { id: 'wrong', error: { code: 'INVALID_REQUEST' } },
    { id: 'odd', error: { name: 'TypeError' } },
    { id: 'right', result: {} },
  ]);
});
