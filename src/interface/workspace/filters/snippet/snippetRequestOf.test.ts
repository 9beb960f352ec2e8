/*
 * Checks the request that code is generated from: where it reads, whether it is a query or a scan,
 * and which values it carries. Each test changes a few fields of a fresh query state and passes it
 * on with the same tab and endpoint. Filters that cannot be turned into a request must throw a
 * sentence for the user.
 */
import { expect, test } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import { rememberParameters } from '../../query/parameters/rememberedParameters';
import { tableIndexes } from '../../query/request/tableIndexes';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import { newQueryState } from '../../query/state/queryReducer';
import type { FilterExpression, QueryState } from '../../types';
import { snippetRequestOf } from './snippetRequestOf';

/**
 * The path joins profile, region and table name with "#"; `place` expects them apart again.
 */
const tab = { ...ordersTab(), tablePath: 'Local DynamoDB — http://localhost:8000#local#Orders' };
/**
 * The position of a row gives its id and its `createdAt`, so both are the same in every run,
 * unless the row brings its own.
 */
const rowsOf = (...rows: Partial<FilterExpression>[]) =>
  rows.map((row, createdAt) => newFilterExpression({ id: `r${createdAt}`, createdAt, ...row }));
const requestOf = (changes: Partial<QueryState>) =>
  snippetRequestOf(tab, { ...newQueryState(), ...changes }, 'http://localhost:8000');
const indexNamed = (name: string) => tableIndexes(tab).find(({ IndexName }) => IndexName === name);
const place = {
  profile: 'Local DynamoDB — http://localhost:8000',
  endpoint: 'http://localhost:8000',
  region: 'local',
  tableName: 'Orders',
};

test('a snippet reads what the filters find, where they find it', () => {
  const byId = rowsOf({ attributeName: 'id', attributeValue: 'A-1' });
  // `toEqual` ignores properties that are undefined, so the index name and filter expression need
  // not be listed.
  expect(requestOf({ filterExpressions: byId, usedIndex: indexNamed('table') })).toEqual({
    ...place,
    method: 'query',
    keyConditionExpression: '#DDB_id = :pkey',
    expressionAttributeNames: { '#DDB_id': 'id' },
    expressionAttributeValues: { ':pkey': 'A-1' },
  });
  const newestFirst = { filterExpressions: byId, usedIndex: indexNamed('table'), scanIndexForward: false };
  expect(requestOf(newestFirst)).toMatchObject({ method: 'query', isDescending: true });
  // A scan gets no `isDescending`, though the state asks for the reverse order.
  expect(requestOf({ filterExpressions: rowsOf({}), scanIndexForward: false })).toEqual({ ...place, method: 'scan' });

  const twice = rowsOf(
    { attributeName: 'customer', attributeValue: '1' },
    { attributeName: 'customer', operator: '>' },
  );
  // Not every item of the table is in the index.
  expect(requestOf({ filterExpressions: twice, usedIndex: indexNamed('ByCustomer') })).toMatchObject({
    method: 'scan',
    indexName: undefined,
  });
});

test('a snippet has the values that were entered for the parameters', () => {
  const filterExpressions = rowsOf({ attributeName: 'id', attributeValue: '{{order}}' });
  // This has to come before the values are remembered: they are kept under the table path, and the
  // same filters then no longer throw.
  expect(() => requestOf({ filterExpressions })).toThrow('No value is known for {{order}}; run the query once first.');
  rememberParameters(tab.tablePath, { order: 'A-1' });
  // Only the values are compared, so the test does not depend on the names of the placeholders.
  expect(Object.values(requestOf({ filterExpressions }).expressionAttributeValues ?? {})).toEqual(['A-1']);
});

test('filters that would find something else become no code', () => {
  const open = rowsOf({ attributeName: 'note', groupStart: true });
  expect(() => requestOf({ filterExpressions: open })).toThrow('1 filter group is not closed.');
});
