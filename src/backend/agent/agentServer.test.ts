import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { startTableSession, type TableSession } from '../../../test/support/tableSession';
import type { McpSettings } from '../../shared/protocol/agent';
import type { Item } from '../../shared/values';
import { McpServerManager } from './server/McpServerManager';
import { createProfilesSource } from './tools/profilesSource';

const TableName = 'orders';
const tablePath = `local#eu-west-1#${TableName}`;
const orders = { profile: 'local', region: 'eu-west-1', table: TableName };
const key = (at: number, id = 'a') => ({ id, at });

let session: TableSession;
let manager: McpServerManager;
let client: Client;

beforeAll(async () => {
  session = await startTableSession();
  const params = {
    TableName,
    AttributeDefinitions: [
      { AttributeName: 'id', AttributeType: 'S' as const },
      { AttributeName: 'at', AttributeType: 'N' as const },
    ],
    KeySchema: [
      { AttributeName: 'id', KeyType: 'HASH' as const },
      { AttributeName: 'at', KeyType: 'RANGE' as const },
    ],
    BillingMode: 'PAY_PER_REQUEST' as const,
  };
  await session.send('CREATE_TABLE_REQUEST', { profile: 'local', region: 'eu-west-1', tablePath, params });
});
afterAll(() => session.dispose());

beforeEach(async () => {
  await fill([{ ...key(1), total: { $number: '12345678901234567890' }, ['__proto__']: 'odd' }, key(2)]);
  let stored: McpSettings = { enabled: false, port: 0, allowWrites: false, token: 'a token of a test' };
  manager = new McpServerManager({
    record: {
      read: async () => stored,
      write: async settings => {
        stored = settings;
      },
    },
    source: createProfilesSource(session.store),
    emit: session.emit,
    maxPayloadBytes: 1_000,
    requestTimeoutMs: 400,
  });
  const { url, token } = await manager.start();
  client = new Client({ name: 'test', version: '1' });
  const requestInit = { headers: { Authorization: `Bearer ${token}` } };
  const transport = new StreamableHTTPClientTransport(new URL(url), { requestInit });
  await client.connect(transport as Parameters<Client['connect']>[0]);
});
afterEach(async () => {
  await client.close();
  await manager.dispose();
});

async function fill(items: Item[]): Promise<void> {
  const table = session.tableAt(tablePath);
  for (const { id, at } of await stored()) await table.delete({ TableName, Key: { id: id!, at: at! } });
  for (const Item of items) await table.put({ TableName, Item });
}

async function stored(): Promise<Item[]> {
  return (await session.tableAt(tablePath).scan({ TableName })).Items;
}

/** What a tool answers: its record, or the text of its failure. */
async function call(name: string, input: object = {}): Promise<unknown> {
  const { content, isError } = await client.callTool({ name, arguments: { ...input } });
  const [{ text }] = content as [{ text: string }];
  return isError ? text : JSON.parse(text);
}

const writes = () => session.eventsOn('MCP_WRITE_PERFORMED');

test('an agent finds the tables, and hears which there are when it asks for another one', async () => {
  expect(await call('list_profiles')).toMatchObject({
    profiles: [{ name: 'local', regions: [{ name: 'eu-west-1', tables: [TableName] }] }],
  });
  expect(await call('list_tables', { profile: 'local', region: 'eu-west-1' })).toMatchObject({ tables: [TableName] });
  expect(await call('describe_table', orders)).toMatchObject({ Table: { TableName } });
  const { resources } = await client.listResources();
  expect(resources.map(({ name }) => name)).toContain(`local/eu-west-1/${TableName}`);
  const { contents } = await client.readResource({ uri: resources.at(-1)!.uri });
  expect(contents).toMatchObject([{ text: expect.stringContaining('"KeySchema"') }]);

  expect(await call('scan', { ...orders, profile: 'dev' })).toBe(
    'Profile "dev" is not loaded in Sorvanta. Loaded profiles: local.',
  );
  expect(await call('scan', { ...orders, region: 'x' })).toMatch(/^Region "x" is not .* Loaded regions: eu-west-1\.$/);
  expect(await call('scan', { ...orders, table: 'x' })).toBe(
    'Table "x" is not loaded in local/eu-west-1. Loaded tables: orders.',
  );

  const profile = session.store.profiles.get('local')!;
  profile.status = 'signed-out';
  expect(await call('list_profiles')).toMatchObject({ profiles: [{ authenticationRequired: true }] });
  expect(await call('scan', orders)).toMatch(/^Profile "local" needs authentication \(MFA\/SSO\)/);
  profile.status = undefined;
});

test('an agent explains a query, runs it, and reads items without loss', async () => {
  const query = { ...orders, keyConditionExpression: 'id = :id', expressionAttributeValues: { ':id': 'a' } };
  expect(await call('explain_query', query)).toMatchObject({ operation: 'Query', index: null });
  expect(await call('query', { ...query, limit: 1, scanIndexForward: false })).toEqual({
    items: [key(2)],
    count: 1,
    scannedCount: 1,
    lastEvaluatedKey: key(2),
    consumedCapacity: expect.any(Number),
  });
  const first = { ...key(1), total: { $number: '12345678901234567890' }, ['__proto__']: 'odd' };
  expect(await call('get_item', { ...orders, key: key(1) })).toMatchObject({ found: true, item: first });
  expect(await call('get_item', { ...orders, key: key(9) })).toMatchObject({ found: false, item: null });
  expect(
    await call('partiql', { ...orders, statement: 'SELECT * FROM "orders" WHERE id = ?', parameters: ['a'] }),
  ).toEqual(expect.objectContaining({ kind: 'select', count: 2, items: [first, key(2)] }));
  expect(await call('scan', { ...orders, limit: 0 })).toMatch(/limit/);
});

test('a page that is too long ends where the next one can begin', async () => {
  await fill([1, 2, 3].map(at => ({ ...key(at), text: 'x'.repeat(600) })));
  expect(await call('scan', orders)).toMatchObject({
    items: [key(1)],
    count: 3,
    lastEvaluatedKey: key(1),
    truncated: true,
    note: '2 item(s) were dropped because the response exceeded ~1 KB. Use a smaller limit, a projectionExpression, or paginate with exclusiveStartKey.',
  });
  const names = { projectionExpression: '#t', expressionAttributeNames: { '#t': 'text' }, limit: 2 };
  expect(await call('scan', { ...orders, ...names })).toMatchObject({
    lastEvaluatedKey: key(2),
    note: expect.stringMatching(/^1 item.* starts after the dropped items/),
  });
  expect(await call('scan', { ...orders, limit: 1 })).not.toHaveProperty('truncated');
});

test('nothing is written before the user allows it, nor after it is forbidden again', async () => {
  const before = writes().length;
  const attempts = [
    ['put_item', { ...orders, item: key(3) }],
    ['delete_item', { ...orders, key: key(1) }],
    ['batch_write', { ...orders, deletes: [key(1)] }],
    ['partiql', { ...orders, statement: 'DELETE FROM "orders" WHERE id = \'a\' AND "at" = 1' }],
    ['partiql', { ...orders, statement: '/* SELECT */ EXEC x' }],
  ] as const;
  const expectRefusals = async () => {
    for (const [name, input] of attempts) expect(await call(name, input)).toMatch(/disabled: the Sorvanta MCP server/);
    expect(await stored()).toHaveLength(2);
  };
  await expectRefusals();
  // For some, a comment also ends with this sign.
  await call('partiql', { ...orders, statement: '--\rDELETE FROM "orders" /*\nSELECT*/' });
  const { input } = session.server.calls.findLast(({ operation }) => operation === 'ExecuteStatement')!;
  expect(input.Statement).not.toContain('DELETE');
  const { state } = await manager.update({ allowWrites: true });
  expect(state).toBe('running');
  expect(await call('put_item', { ...orders, item: key(2) })).toEqual({ ok: true, previous: key(2) });
  await manager.update({ allowWrites: false });
  await expectRefusals();
  expect(writes()).toHaveLength(before + 1);
});

test('each write is reported with the item before it', async () => {
  await manager.update({ allowWrites: true });
  const before = writes().length;
  const item = JSON.parse('{"id":"a","at":3,"__proto__":"odd"}');
  expect(await call('put_item', { ...orders, item })).toEqual({ ok: true, previous: null });
  const change = { updateExpression: 'SET n = :n', expressionAttributeValues: { ':n': 1 } };
  expect(await call('update_item', { ...orders, key: key(3), ...change })).toEqual({ ok: true, previous: item });
  expect(await call('delete_item', { ...orders, key: key(3) })).toMatchObject({ existed: true, previous: { n: 1 } });
  const refused = { ...orders, item, conditionExpression: 'attribute_exists(id)' };
  expect(await call('put_item', refused)).toMatch(/^ConditionalCheckFailedException: /);
  const statement = "INSERT INTO \"orders\" VALUE {'id': 'a', 'at': 4}";
  expect(await call('partiql', { ...orders, statement })).toMatchObject({ kind: 'insert' });
  expect(writes().slice(before)).toMatchObject([
    { tool: 'put_item', operationType: 'PUT', tablePath, keyNames: ['id', 'at'], params: { Item: item }, result: {} },
    { operationType: 'UPDATE', params: { Key: key(3) }, result: { Attributes: item } },
    { operationType: 'DELETE', result: { Attributes: { ...item, n: 1 } } },
    { operationType: 'PARTIQL', tablePath, statement },
  ]);
  expect(new Set(writes().map(({ id }) => id)).size).toBe(writes().length);

  // A page that was closed meanwhile hears of them when it comes back.
  await session.send('RECENT_WRITES_REQUEST', { pageId: 'next', upTo: 0 });
  const told = session.eventsOn('RECENT_WRITES_RESULT').flatMap(({ results }) => results);
  const deletion = writes().at(-2)!;
  expect(told.at(-1)).toMatchObject({ id: deletion.id, source: 'mcp', result: { Attributes: { ...item, n: 1 } } });
});

test('a batch reports what it did, and nothing else', async () => {
  await manager.update({ allowWrites: true });
  const before = writes().length;
  expect(await call('batch_write', orders)).toBe('batch_write needs at least one put or delete.');
  const many = Array.from({ length: 26 }, (_, at) => key(at));
  expect(await call('batch_write', { ...orders, deletes: many })).toMatch(/at most 25 items per call; received 26\.$/);

  // The service names keys in an order and with numbers of its own.
  const undone = { DeleteRequest: { Key: { at: { N: '2' }, id: { S: 'a' } } } };
  session.server.script('BatchWriteItem', { times: 1, reply: { UnprocessedItems: { [TableName]: [undone] } } });
  session.server.script('GetItem', {
    times: 1,
    when: ({ input }) => JSON.stringify(input.Key).includes('"7"'),
    error: { code: 'AccessDeniedException', message: 'No' },
  });
  const batch = { puts: [{ ...key(1), n: 1 }, key(7)], deletes: [{ at: { $number: '2.0' }, id: 'a' }] };
  expect(await call('batch_write', { ...orders, ...batch })).toMatchObject({
    ok: false,
    written: 2,
    unprocessedItems: [{ DeleteRequest: { Key: key(2) } }],
    notInHistory: 1,
  });
  expect(writes().slice(before)).toMatchObject([
    { tool: 'batch_write', params: { Item: { n: 1 } }, result: { Attributes: key(1) }, batchId: expect.any(String) },
  ]);
});

test('an agent that waited too long is told to look first, and the late write is reported all the same', async () => {
  await manager.update({ allowWrites: true });
  const before = writes().length;
  session.server.script('PutItem', { times: 1, delayMs: 500 });
  expect(await call('put_item', { ...orders, item: key(5) })).toMatch(/^put_item timed out .*read the item before/);
  await expect.poll(() => writes().length).toBe(before + 1);
  session.server.script('Scan', { times: 1, error: { code: 'X', message: 'for AKIAABCDEFGHIJKLMNOP' } });
  expect(await call('scan', orders)).toBe('X: for [access key redacted]');
});

test('a write whose answer gets lost is reported as one that may have happened', async () => {
  await manager.update({ allowWrites: true });
  const before = writes().length;
  for (const operation of ['PutItem', 'BatchWriteItem', 'ExecuteStatement']) {
    session.server.script(operation, { times: 1, cut: 'after' });
  }
  const warning = /The write may have happened all the same/;
  expect(await call('put_item', { ...orders, item: key(6) })).toMatch(warning);
  expect(await call('batch_write', { ...orders, deletes: [key(2)] })).toMatch(warning);
  const statement = "INSERT INTO \"orders\" VALUE {'id': 'a', 'at': 8}";
  expect(await call('partiql', { ...orders, statement })).toMatch(warning);
  expect((await stored()).map(({ at }) => at)).toEqual([1, 6, 8]);
  expect(writes().slice(before)).toMatchObject([
    { tool: 'put_item', isUnanswered: true, params: { Item: key(6) } },
    { tool: 'batch_write', isUnanswered: true, params: { Key: key(2) } },
    { tool: 'partiql', isUnanswered: true, statement },
  ]);
});
