import { expect, test } from 'vitest';
import { ORDERS_SCHEMA, ordersTab } from '../../../../../test/support/ordersTab';
import type { FilterExpression, QueryState } from '../../types';
import { tableIndexes } from '../request/tableIndexes';
import { newFilterExpression } from './newFilterExpression';
import { newQueryState, type QueryAction, queryReducer } from './queryReducer';

const tab = ordersTab();
const showOrders = { type: 'SET_INDEXES', indexes: tableIndexes(tab), tablePath: tab.tablePath } as const;

function after(...actions: QueryAction[]): QueryState {
  return [showOrders, ...actions].reduce(queryReducer, newQueryState());
}

function fill(fields: Partial<FilterExpression>): QueryAction {
  const row = newFilterExpression({ attributeValue: 'x', ...fields });
  return { type: 'CHANGE_FILTER_EXPRESSION', id: row.id, newFilterExpression: row };
}

const pin = fill({ id: 'pin', attributeName: 'id' });

test('the chosen index stays while it can serve, whatever else is typed', () => {
  const chosen = after(pin, { type: 'USE_INDEX', indexName: 'ByTotal' }, fill({ attributeName: 'customer' }));
  expect(chosen.usedIndex?.IndexName).toBe('ByTotal');
  expect(chosen.usableIndexes.map(index => index.IndexName)).toEqual(['table', 'ByCustomer', 'ByTotal']);
  const unpinned = queryReducer(chosen, { type: 'REMOVE_FILTER_EXPRESSION', id: 'pin' });
  expect(unpinned.usedIndex?.IndexName).toBe('ByCustomer');
});

test('a Scan that the user asked for stays until an index is named or the rows are replaced', () => {
  const scan = after(pin, { type: 'USE_INDEX', indexName: 'FORCE_SCAN' }, fill({ attributeName: 'note' }));
  expect(scan).toMatchObject({ forceScan: true, usedIndex: undefined });
  expect(scan.filterExpressions.some(row => row.queryIndexName)).toBe(false);
  expect(queryReducer(scan, { type: 'USE_INDEX', indexName: 'table' }).usedIndex?.IndexName).toBe('table');
  const { filterExpressions } = scan;
  expect(queryReducer(scan, { type: 'SET_FILTER_EXPRESSIONS', filterExpressions })).toMatchObject({ forceScan: false });
});

test('an operator that no sort key takes becomes "=" when typed, but a chosen filter scans instead', () => {
  const typed = after(fill({ attributeName: 'date', operator: 'Contains' }), pin);
  expect(typed.filterExpressions.find(row => row.sortQueryIndexName)).toMatchObject({ operator: '=' });
  const chosen = after(pin, {
    type: 'ADD_NEW_FILTER_EXPRESSION',
    attributeName: 'date',
    attributeValue: '2024',
    operator: '!=',
  });
  expect(chosen).toMatchObject({ forceScan: true, usedIndex: undefined });
  expect(chosen.filterExpressions.at(-1)).toMatchObject({ operator: '!=', attributeValue: '2024' });
});

test('removing a filter never turns the key into an alternative', () => {
  const state = after(
    { type: 'SET_FILTER_EXPRESSIONS', filterExpressions: [] },
    pin,
    fill({ id: 'a', attributeName: 'a' }),
    fill({ attributeName: 'b', logicalEvaluation: 'OR' }),
    { type: 'REMOVE_FILTER_EXPRESSION', id: 'a' },
  );
  expect(state.usedIndex?.IndexName).toBe('table');
  expect(state.filterExpressions.at(-1)).toMatchObject({ attributeName: 'b', logicalEvaluation: 'AND' });
});

test('filters outlive new facts about their table, and go with another table', () => {
  const [statusIndex] = ORDERS_SCHEMA.GlobalSecondaryIndexes!.slice(1);
  const counted = { ...ORDERS_SCHEMA, ItemCount: 900, GlobalSecondaryIndexes: [{ ...statusIndex!, ItemCount: 5 }] };
  const filled = after(fill({ attributeName: 'customer' }), { type: 'SET_SQL_QUERY', value: 'SELECT * FROM Orders' });
  const sameTable = queryReducer(filled, { ...showOrders, indexes: tableIndexes({ schema: counted }) });
  expect(sameTable.filterExpressions).toHaveLength(2);
  expect(sameTable).toMatchObject({ usedIndex: undefined, sqlQuery: 'SELECT * FROM Orders' });
  const otherTable = queryReducer(filled, { ...showOrders, tablePath: 'work#eu-west-1#Customers' });
  expect(otherTable.filterExpressions).toEqual([expect.objectContaining({ attributeName: '' })]);
  expect(otherTable.sqlQuery).toBe('');
});

test('a pattern offers a row for each key of its index', () => {
  const [, byCustomer, byStatus] = tableIndexes(tab);
  const rowsOf = (state: QueryState) => state.filterExpressions.map(row => [row.attributeName, row.operator]);
  expect(rowsOf(after({ type: 'SET_QUERY_PATTERN', index: byCustomer! }))).toEqual([
    ['customer', '='],
    ['total', '='],
  ]);
  const single = after({ type: 'SET_QUERY_PATTERN', index: byStatus! });
  expect(rowsOf(single)).toEqual([['order-status', '=']]);
  expect(single.usedIndex).toBe(byStatus);
});
