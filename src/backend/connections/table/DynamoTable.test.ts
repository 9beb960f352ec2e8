import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { type FakeAws, startFakeAws } from '../../../../test/support/fakeAws';
import { type Item, itemFromAttributeValues } from '../../../shared/values';
import { sendAwsRequestsTo } from '../clients/awsStandIn';
import { type AwsKeys, ManagedCredentials, StaticCredentials } from '../ManagedCredentials';
import type { AwsProfile } from '../types';
import { DynamoTable } from './DynamoTable';

const credentials = new StaticCredentials({ accessKeyId: 'AKIADEV', secretAccessKey: 'secret' });
const table = tableOf({ credentials });
const TableName = 'orders';
let aws: FakeAws;

function tableOf(settings: Partial<AwsProfile>): DynamoTable {
  const profile = { name: 'dev', regions: [], ...settings };
  return new DynamoTable('orders', 'eu-west-1', () => profile);
}

beforeAll(async () => {
  aws = await startFakeAws();
  sendAwsRequestsTo(aws.url);
  await table.sdk.createTable({
    TableName,
    AttributeDefinitions: [
      { AttributeName: 'customer', AttributeType: 'S' },
      { AttributeName: 'number', AttributeType: 'N' },
    ],
    KeySchema: [
      { AttributeName: 'customer', KeyType: 'HASH' },
      { AttributeName: 'number', KeyType: 'RANGE' },
    ],
    BillingMode: 'PAY_PER_REQUEST',
  });
});

afterEach(() => aws.clearScripts());

afterAll(async () => {
  sendAwsRequestsTo();
  await aws.close();
});

const number = { $number: '12345678901234567890123' };
const Key = { customer: 'c', number };
const order: Item = {
  ...Key,
  tags: { $set: ['a'] },
  photo: { $binary: 'AAEC' },
  parts: { $map: { $set: 'no set' } },
  // Computed, or it would set the prototype.
  ['__proto__']: { ['__proto__']: 'kept' },
};

test.each<[answer: string, Table: unknown]>([
  ['nothing', undefined],
  ['no key', { TableName, AttributeDefinitions: [] }],
  [
    'an index without a key',
    { KeySchema: [{ AttributeName: 'id' }], AttributeDefinitions: [], GlobalSecondaryIndexes: [{ IndexName: 'a' }] },
  ],
])('a database that describes a table with %s is told apart from DynamoDB', async (_answer, Table) => {
  const before = table.tableDesc;
  aws.script('DescribeTable', { reply: { Table } });
  await expect(table.describeTable()).rejects.toThrow('did not describe table orders');
  expect(table.tableDesc).toBe(before);
});

test.each([
  { body: '{"Items": "none"}', problem: 'something else than a list of items' },
  { body: '{"Items": [null], "Count": 1}', problem: 'something else than a list of items' },
  { body: '{"Items": [], "LastEvaluatedKey": "a"}', problem: 'how its list of items goes on' },
  { body: '{"Items": [], "Count": "many"}', problem: 'how its list of items goes on' },
  { body: 'null', problem: 'something else than data' },
  { body: '', problem: 'something else than data' },
])('the answer $body is no empty table', async ({ body, problem }) => {
  aws.script('Scan', { raw: { body } });
  await expect(table.scan({ TableName })).rejects.toThrow(problem);
});

test('a write that is answered with nothing does not count as done', async () => {
  aws.script('PutItem', { raw: { body: '' } });
  await expect(table.put({ TableName, Item: { id: 'a' } })).rejects.toMatchObject({ retryable: true });
});

async function attempts(operation: string, work: () => Promise<unknown>): Promise<{ calls: number; code?: string }> {
  const before = aws.callsOf(operation).length;
  const code = await work().then(
    () => undefined,
    error => error.code,
  );
  return { calls: aws.callsOf(operation).length - before, code };
}

test('items keep their values on every way in and out', async () => {
  expect(await table.put({ TableName, Item: order })).toEqual({});
  expect(await table.get({ TableName, Key })).toEqual({ Item: order });
  expect(await table.get({ TableName, Key: { customer: 'nobody', number: 1 } })).toEqual({});

  const updated = await table.update({
    TableName,
    Key,
    UpdateExpression: 'SET photo = :new',
    ExpressionAttributeValues: { ':new': { $binary: '' } },
    ReturnValues: 'ALL_OLD',
  });
  expect(updated).toEqual({ Attributes: order });

  const second = { customer: 'c', number: 2 };
  const RequestItems = {
    orders: [{ PutRequest: { Item: second } }, { DeleteRequest: { Key: { ...second, number: 3 } } }],
  };
  expect(await table.batchWrite({ RequestItems })).toEqual({ UnprocessedItems: {} });
  expect(await table.batchGet({ RequestItems: { orders: { Keys: [second] } } })).toEqual({
    Responses: { orders: [second] },
    UnprocessedKeys: {},
  });

  await table.transactWrite({
    TransactItems: [{ Delete: { TableName, Key: second } }, { Put: { TableName, Item: order } }],
  });
  expect(
    await table.transactGet({ TransactItems: [{ Get: { TableName, Key } }, { Get: { TableName, Key: second } }] }),
  ).toEqual({ Responses: [{ Item: order }, {}] });
  expect(await table.delete({ TableName, Key, ReturnValues: 'ALL_OLD' })).toEqual({ Attributes: order });
});

test('pages follow one another by their keys', async () => {
  for (const index of [1, 2]) await table.put({ TableName, Item: { customer: 'paged', number: index } });
  const query = {
    TableName,
    KeyConditionExpression: 'customer = :c',
    ExpressionAttributeValues: { ':c': 'paged' },
    ScanIndexForward: false,
    Limit: 1,
  };
  const first = await table.query({ ...query, ExclusiveStartKey: undefined });
  expect(first).toMatchObject({ Items: [{ number: 2 }], LastEvaluatedKey: { customer: 'paged', number: 2 } });
  const rest = await table.query({ ...query, ExclusiveStartKey: first.LastEvaluatedKey, Limit: 5 });
  expect(rest).toMatchObject({ Items: [{ number: 1 }], Count: 1 });
  expect(rest).not.toHaveProperty('LastEvaluatedKey');

  const { Items } = await table.scan({ ...query, FilterExpression: 'customer = :c', Limit: undefined });
  expect(Items).toHaveLength(2);
  const exported = await table.scanForExport({ TableName, Limit: 1 });
  expect(exported).toMatchObject({ Items: [{ number: 1 }], LastEvaluatedKey: { number: { N: '1' } } });
});

test('what was handed back undone can be sent again', async () => {
  const put = { PutRequest: { Item: { customer: { S: 'late' }, number: { N: '1' } } } };
  aws.script('BatchWriteItem', { times: 1, reply: { UnprocessedItems: { orders: [put] } } });
  const { UnprocessedItems } = await table.batchWrite({ RequestItems: { orders: [] } });
  expect(UnprocessedItems).toEqual({ orders: [{ PutRequest: { Item: { customer: 'late', number: 1 } } }] });
  await table.batchWrite({ RequestItems: UnprocessedItems });
  expect(await table.get({ TableName, Key: { customer: 'late', number: 1 } })).toHaveProperty('Item');
});

test.each([
  { operation: 'PutItem', write: () => table.put({ TableName, Item: order }) },
  { operation: 'DeleteItem', write: () => table.delete({ TableName, Key }) },
  { operation: 'UpdateItem', write: () => table.update({ TableName, Key }) },
  {
    operation: 'BatchWriteItem',
    write: () => table.batchWrite({ RequestItems: { orders: [{ DeleteRequest: { Key } }] } }),
  },
  { operation: 'ExecuteStatement', write: () => table.sql({ Statement: 'UPDATE "orders" SET total = total + 1' }) },
  {
    operation: 'TransactWriteItems',
    write: () => table.transactWrite({ TransactItems: [{ Delete: { TableName, Key } }] }),
  },
  { operation: 'DeleteTable', write: () => table.deleteTable() },
])('$operation is sent again only when it surely changed nothing', async ({ operation, write }) => {
  aws.script(operation, { times: 1, error: { code: 'InternalServerError', status: 500 } });
  expect(await attempts(operation, write)).toEqual({ calls: 1, code: 'InternalServerError' });
  aws.script(operation, { times: 1, error: { code: 'ThrottlingException' } });
  aws.script(operation, { times: 1, reply: {} });
  expect(await attempts(operation, write)).toEqual({ calls: 2, code: undefined });
});

test.each([
  { operation: 'Scan', read: () => table.scan({ TableName }) },
  { operation: 'ExecuteStatement', read: () => table.sql({ Statement: ' select * from "orders"' }) },
])('$operation only reads and is sent again after a server error', async ({ operation, read }) => {
  aws.script(operation, { times: 1, error: { code: 'InternalServerError', status: 500 } });
  aws.script(operation, { times: 1, reply: { Items: [] } });
  expect(await attempts(operation, read)).toEqual({ calls: 2, code: undefined });
});

test('a failed condition comes with the stored item, and a bad value is never sent', async () => {
  await table.put({ TableName, Item: order });
  const ConditionExpression = 'attribute_not_exists(customer)';
  const failure = await table.put({ TableName, Item: order, ConditionExpression }).catch(error => error);
  expect(failure.code).toBe('ConditionalCheckFailedException');
  expect(itemFromAttributeValues(failure.Item)).toEqual(order);
  const bad = { customer: 'c', number: 1, empty: { $set: [] } };
  await expect(table.put({ TableName, Item: bad })).rejects.toThrow('DynamoDB sets cannot be empty.');
  expect(aws.callsOf('PutItem').at(-1)?.input).toMatchObject({ ConditionExpression });
});

test('a request can be stopped while it waits for its answer', async () => {
  aws.script('Scan', { hang: 'before' });
  const scan = table.scan({ TableName }, AbortSignal.timeout(50));
  await expect(scan).rejects.toMatchObject({ name: 'AbortError' });
});

test('AWS answers within three seconds or fails; a slow line and a slow database have the time that they need', async () => {
  aws.script('PutItem', { times: 1, hang: 'before' });
  const start = performance.now();
  const silence = expect(table.put({ TableName, Item: order })).rejects.toMatchObject({ code: 'TimeoutError' });
  await expect.poll(() => aws.callsOf('PutItem').at(-1)?.input).toHaveProperty('Item.tags');
  aws.script('PutItem', { times: 1, delayMs: 5_500, reply: {} });
  aws.script('Scan', { times: 1, delayMs: 5_500, reply: { Items: [] } });
  const own = tableOf({ credentials, endpointUrl: aws.url });
  const large = table.put({ TableName, Item: { ...Key, text: 'x'.repeat(390_000) } });
  await Promise.all([
    silence.then(() => expect(performance.now() - start).toBeLessThan(4_900)),
    large,
    own.scan({ TableName }),
  ]);
}, 10_000);

test('a save does not fail for a connection that the service closed in the meantime', async () => {
  const server = createServer((_request, response) => response.end('{}'));
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const own = tableOf({ credentials, endpointUrl: address });
  await own.put({ TableName, Item: order });
  server.closeIdleConnections();
  await wait(20);
  await own.put({ TableName, Item: order });
  server.close();
});

test('a table is described without its time to live when that is refused', async () => {
  aws.script('DescribeTimeToLive', { error: { code: 'AccessDeniedException' } });
  const { Table, ...others } = await table.describeTable();
  expect(Table).toMatchObject({ TableName, KeySchema: [{ AttributeName: 'customer' }, { AttributeName: 'number' }] });
  expect(others).toEqual({});

  aws.script('DescribeTable', { error: { code: 'AccessDeniedException' } });
  await expect(table.describeTable()).rejects.toMatchObject({ code: 'AccessDeniedException' });
  expect(table.tableDesc).toBe(Table);
});

test('only a strict refresh fails when there are no new credentials', async () => {
  class LostCredentials extends ManagedCredentials {
    protected async load(): Promise<AwsKeys> {
      throw new Error('No keys today');
    }
  }
  const lost = tableOf({ credentials: new LostCredentials() });
  await lost.refreshCredentials();
  await expect(lost.refreshCredentials(true)).rejects.toThrow('No keys today');
});
