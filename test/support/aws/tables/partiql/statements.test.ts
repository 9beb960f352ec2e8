/*
 * Sends PartiQL statements through the DynamoDB client to a local table server and checks the
 * items, errors and cancellation reasons that come back. Before each test the table is built anew
 * with the items a1, a2, a3 and b1. These are themselves written by INSERT statements, so a broken
 * INSERT shows up as a failure of every test here. The helper for single statements shrinks items
 * to short labels, while paging, returned values and transactions are checked on the client's own
 * answers.
 */
import { type AttributeValue, DynamoDB } from '@aws-sdk/client-dynamodb';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { startTableServer } from '../../../tableServer';

const server = await startTableServer();
/**
 * With a single attempt an error answer reaches the test at once, without the retries of the SDK.
 */
const dynamo = new DynamoDB({
  endpoint: server.url,
  region: 'eu-west-1',
  credentials: { accessKeyId: 'test', secretAccessKey: 'test' },
  maxAttempts: 1,
});

beforeEach(async () => {
  // The first test finds no table to delete. No waiter stands between deletion, creation and the
  // first INSERT, so the server must have finished each step by the time it answers.
  if ((await dynamo.listTables({})).TableNames?.length) await dynamo.deleteTable({ TableName: 'line-items' });
  await dynamo.createTable({
    TableName: 'line-items',
    BillingMode: 'PAY_PER_REQUEST',
    AttributeDefinitions: [
      { AttributeName: 'order', AttributeType: 'S' },
      { AttributeName: 'line', AttributeType: 'N' },
      { AttributeName: 'sku', AttributeType: 'S' },
    ],
    KeySchema: [
      { AttributeName: 'order', KeyType: 'HASH' },
      { AttributeName: 'line', KeyType: 'RANGE' },
    ],
    GlobalSecondaryIndexes: [
      {
        IndexName: 'by-sku',
        KeySchema: [{ AttributeName: 'sku', KeyType: 'HASH' }],
        Projection: { ProjectionType: 'ALL' },
      },
    ],
  });
  for (const [order, line, sku] of [
    ['a', 1, 'mug'],
    ['a', 2, 'pan'],
    ['a', 3, 'mug'],
    ['b', 1, 'mug'],
  ] as const) {
    await run(
      `INSERT INTO "line-items" VALUE {'order': '${order}', 'line': ${line}, 'sku': '${sku}', 'size': {'cm': -${line}.5}}`,
    );
  }
});

afterAll(async () => {
  await server.close();
});

async function run(Statement: string, Parameters?: AttributeValue[]): Promise<string[]> {
  const { Items = [] } = await dynamo.executeStatement({ Statement, ...(Parameters && { Parameters }) });
  return Items.map(item => `${item.order?.S ?? ''}${item.line?.N ?? ''}`).sort();
}

// In the fifth row size.cm < -2 leaves a2 with -2.5 and a3 with -3.5, and begins_with then drops
// the pan. The fourth row ends in a comment with quotes that must not be read as a name, and the
// last one doubles a quote inside a text.
test.each([
  { where: '', found: ['a1', 'a2', 'a3', 'b1'] },
  { where: `WHERE "order" = 'a' AND line >= 2`, found: ['a2', 'a3'] },
  { where: `WHERE "order" = ? AND line BETWEEN 1 AND 2`, parameters: [{ S: 'a' }], found: ['a1', 'a2'] },
  { where: `WHERE sku IN ['pan', 'pot'] OR (line = 1 AND NOT "order" = 'a') -- "either"`, found: ['a2', 'b1'] },
  { where: `WHERE size.cm < -2 AND begins_with(sku, 'm') AND note IS MISSING`, found: ['a3'] },
  { where: `WHERE sku = 'it''s' OR size IS NULL`, found: [] },
])('SELECT * $where', async ({ where, parameters, found }) => {
  expect(await run(`SELECT * FROM "line-items" ${where}`, parameters)).toEqual(found);
});

test('SELECT reads columns of an index in pages', async () => {
  // Three mugs match, so a limit of 2 gives a page of two and a page of one, and the last page
  // must not offer another token.
  const input = { Statement: `SELECT "order", size.cm FROM "line-items"."by-sku" WHERE sku = 'mug'`, Limit: 2 };
  const first = await dynamo.executeStatement(input);
  const second = await dynamo.executeStatement({ ...input, NextToken: first.NextToken });
  expect([first.Items?.length, second.Items?.length, second.NextToken]).toEqual([2, 1, undefined]);
  expect(Object.keys(first.Items?.[0] ?? {})).toEqual(['order', 'size']);
});

test('UPDATE and DELETE change the one item that they name', async () => {
  const { Items } = await dynamo.executeStatement({
    Statement: `UPDATE "line-items" SET line2 = line + ? SET tags = <<'x', 'y'>> REMOVE sku WHERE "order" = 'a' AND line = 1 RETURNING ALL NEW *`,
    Parameters: [{ N: '10' }],
  });
  expect(Items).toEqual([
    {
      order: { S: 'a' },
      line: { N: '1' },
      line2: { N: '11' },
      tags: { SS: ['x', 'y'] },
      size: { M: { cm: { N: '-1.5' } } },
    },
  ]);
  await run(`DELETE FROM "line-items" WHERE "order" = 'a' AND line = 2`);
  // No such item exists, and the statement still has to succeed.
  await run(`DELETE FROM "line-items" WHERE "order" = 'nobody' AND line = 2`);
  expect(await run('SELECT * FROM "line-items"')).toEqual(['a1', 'a3', 'b1']);
});

// Every statement has to fail and leave the four items as they were. The UPDATE names an item that
// does not exist, the first DELETE asks a1 for a sku that it does not have, and the second leaves
// out the range key.
test.each([
  { statement: `INSERT INTO "line-items" VALUE {'order': 'a', 'line': 1}`, name: 'DuplicateItemException' },
  {
    statement: `UPDATE "line-items" SET x = 1 WHERE "order" = 'c' AND line = 1`,
    name: 'ConditionalCheckFailedException',
  },
  {
    statement: `DELETE FROM "line-items" WHERE "order" = 'a' AND line = 1 AND sku = 'pan'`,
    name: 'ConditionalCheckFailedException',
  },
  { statement: `DELETE FROM "line-items" WHERE "order" = 'a'`, name: 'ValidationException' },
  { statement: `SELECT * FORM "line-items"`, name: 'ValidationException' },
  { statement: `SELECT * FROM nowhere`, name: 'ResourceNotFoundException' },
])('$statement fails with $name', async ({ statement, name }) => {
  await expect(run(statement)).rejects.toMatchObject({ name });
  expect(await run('SELECT * FROM "line-items"')).toEqual(['a1', 'a2', 'a3', 'b1']);
});

test('a transaction of statements is applied whole or not at all', async () => {
  const remove = { Statement: `DELETE FROM "line-items" WHERE "order" = 'a' AND line = 1` };
  const insert = (order: string) => ({ Statement: `INSERT INTO "line-items" VALUE {'order': '${order}', 'line': 1}` });
  // b1 exists already, so the INSERT fails and the DELETE before it must not count. The reasons
  // follow the order of the statements, with None for the one that was in order.
  await expect(dynamo.executeTransaction({ TransactStatements: [remove, insert('b')] })).rejects.toMatchObject({
    CancellationReasons: [{ Code: 'None' }, { Code: 'DuplicateItem' }],
  });
  await dynamo.executeTransaction({ TransactStatements: [remove, insert('c')], ReturnConsumedCapacity: 'TOTAL' });
  expect(await run('SELECT * FROM "line-items"')).toEqual(['a2', 'a3', 'b1', 'c1']);
});
