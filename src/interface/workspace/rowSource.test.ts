/*
 * Checks what rowSourceOf concludes from the request behind the rows of a tab: their table,
 * whether they are whole items and whether they can be edited. The two properties are independent,
 * as rows can lack attributes and still be editable when all key attributes are there in full. The
 * first table of cases covers editable rows from parameters and from statements, the second the
 * reasons for refusing.
 */
import { expect, test } from 'vitest';
import type { ReadParams } from '../../shared/protocol/tables';
import type { TabRecord } from '../state/tabs';
import { rowSourceOf } from './rowSource';

/**
 * Gives a list, so that it can serve as a whole key schema or be spread in front of a sort key.
 */
const key = (AttributeName: string) => [{ AttributeName, KeyType: 'HASH' as const }];

/**
 * The table has the keys "id" and "date", and its two indexes differ in their projection alone.
 * The partial record holds what rowSourceOf reads, hence the cast.
 */
function tabShowing(rowsRequest: { sql?: string; params?: Record<string, unknown> }): TabRecord {
  return {
    tablePath: 'work#eu-west-1#Orders',
    schema: {
      TableName: 'Orders',
      TableArn: 'arn:aws:dynamodb:eu-west-1:1:table/Orders',
      KeySchema: [...key('id'), { AttributeName: 'date', KeyType: 'RANGE' }],
      AttributeDefinitions: [],
      GlobalSecondaryIndexes: [
        { IndexName: 'Whole', KeySchema: key('a'), Projection: { ProjectionType: 'ALL' } },
        { IndexName: 'Keys', KeySchema: key('a'), Projection: { ProjectionType: 'KEYS_ONLY' } },
      ],
    },
    rowsRequest: { operationType: 'SCAN', sql: rowsRequest.sql, params: rowsRequest.params as ReadParams | undefined },
    // Another fetch has started since; it says nothing about the rows that are still shown.
    lastParamsUsed: { tablePath: '', key: '', operationType: 'SCAN', params: { TableName: 'Orders' } },
  } as Partial<TabRecord> as TabRecord;
}

const ORDERS = { TableName: 'Orders' };

// An index counts as complete only if its projection is known to be ALL, so the unknown "New" is
// treated like "Keys". Among the chosen attributes, "#k" stands for "id", which makes both keys
// present, while "a.b" is just part of an attribute. The "id" after "--" is a comment in the
// statement and must not count as a column.
test.each([
  { rows: 'the whole table', request: { params: ORDERS }, complete: true },
  {
    rows: 'the table by its address',
    request: { params: { TableName: 'arn:aws:dynamodb:eu-west-1:1:table/Orders' } },
    complete: true,
  },
  { rows: 'an index with everything', request: { params: { ...ORDERS, IndexName: 'Whole' } }, complete: true },
  { rows: 'an index with keys', request: { params: { ...ORDERS, IndexName: 'Keys' } }, complete: false },
  { rows: 'an index that is unknown', request: { params: { ...ORDERS, IndexName: 'New' } }, complete: false },
  {
    rows: 'chosen attributes',
    request: { params: { ...ORDERS, ProjectionExpression: '#k, date, a.b', ExpressionAttributeNames: { '#k': 'id' } } },
    complete: false,
  },
  {
    rows: 'attributes in the old form',
    request: { params: { ...ORDERS, AttributesToGet: ['id', 'date'] } },
    complete: false,
  },
  { rows: 'a statement for everything', request: { sql: 'select * from "Orders"."Whole" -- id' }, complete: true },
  { rows: 'a statement on an index with keys', request: { sql: 'SELECT * FROM Orders.Keys' }, complete: false },
  { rows: 'a statement with columns', request: { sql: 'SELECT id, "date", name FROM Orders' }, complete: false },
])('rows of $rows can be edited and are whole items: $complete', ({ request, complete }) => {
  expect(rowSourceOf(tabShowing(request))).toMatchObject({ tableName: 'Orders', complete, editable: true });
});

// Another table is reported before any missing key. A path such as "info.id" does not provide the
// key "id", whereas the quoted "date" does provide its key, so the message names "id" alone. It
// also names the place to mend: SELECT for a statement, ProjectionExpression for parameters.
test.each([
  {
    request: { sql: 'SELECT * FROM Customers' },
    reason: 'These rows come from table Customers. Open that table to edit them.',
  },
  {
    request: { params: { TableName: 'Customers' } },
    reason: 'These rows come from table Customers. Open that table to edit them.',
  },
  {
    request: { sql: 'SELECT name, info.id, "date" FROM Orders' },
    reason: 'These rows lack the key attribute "id"; add it to the SELECT to edit.',
  },
  {
    request: { params: { ...ORDERS, ProjectionExpression: 'id' } },
    reason: 'These rows lack the key attribute "date"; add it to the ProjectionExpression to edit.',
  },
])('$request is read-only', ({ request, reason }) => {
  expect(rowSourceOf(tabShowing(request))).toMatchObject({ editable: false, reason });
});
