/*
 * Checks the in-memory table server through the real AWS SDK client, so requests, answers and
 * errors pass through the same protocol as with AWS. One server and one client serve all tests,
 * and tables are not cleared in between, so each test creates a table under a name of its own. The
 * accounts in them are items with an id and a numeric balance, which makes a lost, doubled or
 * half-applied write visible as a wrong sum.
 */
import { type AttributeValue, DynamoDB, type TransactWriteItem } from '@aws-sdk/client-dynamodb';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createTable } from './createTable';
import { startTableServer, type TableServer } from './tableServer';

let server: TableServer;
let dynamo: DynamoDB;

beforeAll(async () => {
  server = await startTableServer();
  // A single attempt turns off the SDK's retries, so a failure reaches the test as the server
  // first gave it and no request is silently sent twice.
  dynamo = new DynamoDB({
    endpoint: server.url,
    region: 'eu-west-1',
    credentials: { accessKeyId: 'test', secretAccessKey: 'test' },
    maxAttempts: 1,
  });
});

afterAll(async () => {
  await server.close();
});

/**
 * Turns { a: 7 } into an item with the id "a" and the balance "7", as DynamoDB takes numbers as
 * text. An empty record leaves the table empty.
 */
async function createAccounts(name: string, balances: Record<string, number>): Promise<void> {
  await createTable(dynamo, name);
  for (const [id, balance] of Object.entries(balances)) {
    await dynamo.putItem({ TableName: name, Item: { id: { S: id }, balance: { N: String(balance) } } });
  }
}

/**
 * The inverse of createAccounts. It reads one page of a scan, enough for these few items, and keys
 * the result by id, so the order of the scan does not matter.
 */
async function balances(name: string): Promise<Record<string, number>> {
  const { Items = [] } = await dynamo.scan({ TableName: name });
  return Object.fromEntries(Items.map(item => [item.id?.S, Number(item.balance?.N)]));
}

/**
 * Moves 1 between two accounts. The condition is put on both updates, so the receiver needs a
 * positive balance too. ALL_OLD asks for the stored item in the reason for a cancellation.
 */
function transfer(table: string, from: string, to: string): TransactWriteItem[] {
  const move = (id: string, sign: string): TransactWriteItem => ({
    Update: {
      TableName: table,
      Key: { id: { S: id } },
      UpdateExpression: `SET balance = balance ${sign} :one`,
      ConditionExpression: 'balance > :zero',
      ExpressionAttributeValues: { ':one': { N: '1' }, ':zero': { N: '0' } },
      ReturnValuesOnConditionCheckFailure: 'ALL_OLD',
    },
  });
  return [move(from, '-'), move(to, '+')];
}

test('every attribute comes back, whatever its name and value', async () => {
  await createAccounts('values', {});
  // The number has more digits than a JavaScript number can hold, so it survives only as text.
  // Object.fromEntries makes "__proto__" an ordinary key, where an object literal would set the
  // prototype instead.
  const Item: Record<string, AttributeValue> = Object.fromEntries([
    ['id', { S: 'a' }],
    ['constructor', { N: '12345678901234567890.123' }],
    // The SDK loses the value of an attribute of this name, but not within a map.
    ['map', { M: Object.fromEntries([['__proto__', { L: [{ NULL: true }, { BOOL: false }, { S: '' }] }]]) }],
    ['bytes', { B: new Uint8Array([0, 255]) }],
    ['sets', { M: { numbers: { NS: ['1', '2.5'] }, bytes: { BS: [new Uint8Array([1])] } } }],
  ]);
  await dynamo.putItem({ TableName: 'values', Item });
  expect((await dynamo.scan({ TableName: 'values' })).Items).toEqual([Item]);
});

test('a failed condition gives back the stored item', async () => {
  await createAccounts('conflicts', { a: 7 });
  // The item "a" exists already, so the condition fails. The new item has no balance, so the 7 in
  // the error can only come from the stored one.
  const write = dynamo.putItem({
    TableName: 'conflicts',
    Item: { id: { S: 'a' } },
    ConditionExpression: 'attribute_not_exists(id)',
    ReturnValuesOnConditionCheckFailure: 'ALL_OLD',
  });
  await expect(write).rejects.toMatchObject({
    name: 'ConditionalCheckFailedException',
    Item: { id: { S: 'a' }, balance: { N: '7' } },
  });
});

test('a condition finds lists and maps equal that hold the same', async () => {
  await createAccounts('nested', {});
  const address = (city: string) => ({ M: { city: { S: city }, lines: { L: [{ N: '1' }, { SS: ['a', 'b'] }] } } });
  await dynamo.putItem({ TableName: 'nested', Item: { id: { S: 'x' }, address: address('Oslo') } });
  // Both addresses differ in nothing but the city, nested in a map beside a list and a set, so the
  // comparison has to go into the value.
  const remove = (city: string) =>
    dynamo.deleteItem({
      TableName: 'nested',
      Key: { id: { S: 'x' } },
      ConditionExpression: 'address = :address',
      ExpressionAttributeValues: { ':address': address(city) },
    });
  // The mismatch comes first because a matching condition deletes the item.
  await expect(remove('Bergen')).rejects.toThrow('The conditional request failed');
  await remove('Oslo');
});

test('transactions at the same time are each applied whole or not at all', async () => {
  await createAccounts('accounts', { a: 5, b: 5 });
  const results = await Promise.allSettled(
    Array.from({ length: 20 }, () => dynamo.transactWriteItems({ TransactItems: transfer('accounts', 'a', 'b') })),
  );
  // Each transfer takes 1 from a balance of 5, so five of the twenty succeed and the next finds 0,
  // which is not above 0. More than five would mean that two transactions had read the same
  // balance.
  expect(results.filter(result => result.status === 'fulfilled')).toHaveLength(5);
  // The reasons stand in the order of the updates: taking from "a" failed at 0, while the
  // condition on "b" held and is reported as None.
  expect(results.find(result => result.status === 'rejected')?.reason).toMatchObject({
    name: 'TransactionCanceledException',
    CancellationReasons: [
      { Code: 'ConditionalCheckFailed', Item: { id: { S: 'a' }, balance: { N: '0' } } },
      { Code: 'None' },
    ],
  });
  expect(await balances('accounts')).toEqual({ a: 0, b: 10 });
});

test('a transaction that fails while it is applied is taken back', async () => {
  await createAccounts('halves', { a: 1 });
  // The first two writes can be applied. The third cannot, as there is no item "b" and so no
  // attribute "lost" to add to, and it has no condition that could have failed beforehand.
  const TransactItems: TransactWriteItem[] = [
    { Put: { TableName: 'halves', Item: { id: { S: 'new' }, balance: { N: '1' } } } },
    { Delete: { TableName: 'halves', Key: { id: { S: 'a' } } } },
    {
      Update: {
        TableName: 'halves',
        Key: { id: { S: 'b' } },
        UpdateExpression: 'SET balance = lost + :one',
        ExpressionAttributeValues: { ':one': { N: '1' } },
      },
    },
  ];
  await expect(dynamo.transactWriteItems({ TransactItems })).rejects.toMatchObject({
    CancellationReasons: [{ Code: 'None' }, { Code: 'None' }, { Code: 'ValidationError' }],
  });
  // "new" is gone and "a" is back, so both the put and the delete were undone.
  expect(await balances('halves')).toEqual({ a: 1 });
});

test('a transaction sent again with its token is applied once', async () => {
  await createAccounts('repeats', { a: 5, b: 5 });
  // Both calls send the same input and token. The second must succeed without moving anything;
  // applied twice, the balances would be 3 and 7.
  const input = { TransactItems: transfer('repeats', 'a', 'b'), ClientRequestToken: 'one' };
  await dynamo.transactWriteItems(input);
  await dynamo.transactWriteItems(input);
  expect(await balances('repeats')).toEqual({ a: 4, b: 6 });
});

test('an index added later finds the items that were there before', async () => {
  await createAccounts('indexed', { a: 1, b: 2 });
  await dynamo.updateTable({
    TableName: 'indexed',
    AttributeDefinitions: [
      { AttributeName: 'id', AttributeType: 'S' },
      { AttributeName: 'balance', AttributeType: 'N' },
    ],
    GlobalSecondaryIndexUpdates: [
      {
        Create: {
          IndexName: 'byBalance',
          KeySchema: [{ AttributeName: 'balance', KeyType: 'HASH' }],
          Projection: { ProjectionType: 'ALL' },
        },
      },
    ],
  });
  // Only "b" has the balance 2, and it was written before the index existed, so finding it shows
  // that the index was filled from the stored items.
  const { Items } = await dynamo.query({
    TableName: 'indexed',
    IndexName: 'byBalance',
    KeyConditionExpression: 'balance = :two',
    ExpressionAttributeValues: { ':two': { N: '2' } },
  });
  expect(Items).toEqual([{ id: { S: 'b' }, balance: { N: '2' } }]);

  await dynamo.updateTable({
    TableName: 'indexed',
    GlobalSecondaryIndexUpdates: [{ Delete: { IndexName: 'byBalance' } }],
  });
  const { Table } = await dynamo.describeTable({ TableName: 'indexed' });
  // An array in toMatchObject must have the same length, so this also shows that the definition of
  // "balance" went with the index that used it, while both items stayed.
  expect(Table).toMatchObject({ ItemCount: 2, AttributeDefinitions: [{ AttributeName: 'id' }] });
  expect(Table?.GlobalSecondaryIndexes).toBeUndefined();
});

test('a protected table stays until the protection is taken off', async () => {
  await createAccounts('protected', {});
  await dynamo.updateTable({ TableName: 'protected', DeletionProtectionEnabled: true });
  // Must be refused while the protection is on; the same call goes through below once it is off.
  await expect(dynamo.deleteTable({ TableName: 'protected' })).rejects.toThrow('protected against deletion');
  await dynamo.updateTable({ TableName: 'protected', DeletionProtectionEnabled: false });
  await dynamo.deleteTable({ TableName: 'protected' });
  expect((await dynamo.listTables({})).TableNames).not.toContain('protected');
});
