import { expect, test } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import { tableIndexes } from '../../query/request/tableIndexes';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import type { FilterExpression } from '../../types';
import { snippetRequestOf } from './snippetRequestOf';

const tab = { ...ordersTab(), tablePath: 'Local DynamoDB — http://localhost:8000#local#Orders' };
const rowsOf = (...rows: Partial<FilterExpression>[]) =>
  rows.map((row, createdAt) => newFilterExpression({ id: `r${createdAt}`, createdAt, ...row }));
const indexNamed = (name: string) => tableIndexes(tab).find(({ IndexName }) => IndexName === name);
const place = {
  profile: 'Local DynamoDB — http://localhost:8000',
  endpoint: 'http://localhost:8000',
  region: 'local',
  tableName: 'Orders',
};

test('a snippet reads what the filters find, where they find it', () => {
  const byId = rowsOf({ attributeName: 'id', attributeValue: 'A-1' });
  expect(snippetRequestOf(tab, { filterExpressions: byId, usedIndex: indexNamed('table') })).toEqual({
    ...place,
    method: 'query',
    keyConditionExpression: '#DDB_id = :pkey',
    expressionAttributeNames: { '#DDB_id': 'id' },
    expressionAttributeValues: { ':pkey': 'A-1' },
  });
  expect(snippetRequestOf(tab, { filterExpressions: rowsOf({}) })).toEqual({ ...place, method: 'scan' });

  const twice = rowsOf(
    { attributeName: 'customer', attributeValue: '1' },
    { attributeName: 'customer', operator: '>' },
  );
  expect(snippetRequestOf(tab, { filterExpressions: twice, usedIndex: indexNamed('ByCustomer') })).toMatchObject({
    method: 'scan',
    indexName: 'ByCustomer',
  });
});

test('filters that would find something else become no code', () => {
  const open = rowsOf({ attributeName: 'note', groupStart: true });
  expect(() => snippetRequestOf(tab, { filterExpressions: open })).toThrow('1 filter group is not closed.');
});
