/*
 * Runs sequences of actions through the reducer and checks which index serves the rows, how the
 * rows are marked and whether they still express the same condition. Each sequence starts with the
 * indexes of the Orders table, since no index can be chosen before they are known. A new state
 * also holds one blank row, which some tests clear first so that they can compare the whole list.
 * In this schema "id" is the partition key of both the table and ByTotal, while "total" is the
 * sort key of ByTotal and ByCustomer.
 */
import { expect, test, vi } from 'vitest';
import { ORDERS_SCHEMA, ordersTab } from '../../../../../test/support/ordersTab';
import { notifyError } from '../../../state/Notifications';
import type { FilterExpression, QueryState } from '../../types';
import { tableIndexes } from '../request/tableIndexes';
import { newFilterExpression } from './newFilterExpression';
import { newQueryState, type QueryAction, queryReducer } from './queryReducer';

// With the module mocked, the test of a refused Scan can count the calls of notifyError.
vi.mock('../../../state/Notifications');

const tab = ordersTab();
const showOrders = { type: 'SET_INDEXES', indexes: tableIndexes(tab), tablePath: tab.tablePath } as const;

/**
 * The actions are folded from left to right, so their order is the order in which the user would
 * have done them.
 */
function after(...actions: QueryAction[]): QueryState {
  return [showOrders, ...actions].reduce(queryReducer, newQueryState());
}

/**
 * A row with a new id is added by this action, and one with a known id is replaced. Rows have the
 * value "x" unless a test gives another, because an empty value is treated differently when
 * operators are adapted.
 */
function fill(fields: Partial<FilterExpression>) {
  const row = newFilterExpression({ attributeValue: 'x', ...fields });
  return { type: 'CHANGE_FILTER_EXPRESSION', id: row.id, newFilterExpression: row } as const;
}

/**
 * Created when the module loads, so its createdAt is no later than that of rows made inside a
 * test, and sorting does not put it behind them.
 */
const pin = fill({ id: 'pin', attributeName: 'id' });

// After "id" and "customer" are filled in, three indexes could serve and ByTotal stays. Without
// "id" it has no partition key, and ByCustomer is what remains.
test('the chosen index stays while it can serve, whatever else is typed', () => {
  const chosen = after(pin, { type: 'USE_INDEX', indexName: 'ByTotal' }, fill({ attributeName: 'customer' }));
  expect(chosen.usedIndex?.IndexName).toBe('ByTotal');
  expect(chosen.usableIndexes.map(index => index.IndexName)).toEqual(['table', 'ByCustomer', 'ByTotal']);
  const unpinned = queryReducer(chosen, { type: 'REMOVE_FILTER_EXPRESSION', id: 'pin' });
  expect(unpinned.usedIndex?.IndexName).toBe('ByCustomer');
});

// Setting the very same rows again is enough to end the forced Scan, as that action counts as a
// replacement.
test('a Scan that the user asked for stays until an index is named or the rows are replaced', () => {
  const scan = after(pin, { type: 'USE_INDEX', indexName: 'FORCE_SCAN' }, fill({ attributeName: 'note' }));
  expect(scan).toMatchObject({ forceScan: true, usedIndex: undefined });
  expect(scan.filterExpressions.some(row => row.queryIndexName)).toBe(false);
  expect(queryReducer(scan, { type: 'USE_INDEX', indexName: 'table' }).usedIndex?.IndexName).toBe('table');
  const { filterExpressions } = scan;
  expect(queryReducer(scan, { type: 'SET_FILTER_EXPRESSIONS', filterExpressions })).toMatchObject({ forceScan: false });
});

// In the Query, "id" is joined by AND with everything else, while "total AND text OR note" filters
// what it finds. Read as a plain row of filters, "note" would become an alternative to "id" as
// well. The Scan therefore moves "id" to the front and puts the other three in one group.
test('a Scan in place of a Query asks for the same, and so does the way back', () => {
  const query = after(
    { type: 'SET_FILTER_EXPRESSIONS', filterExpressions: [] },
    fill({ attributeName: 'total', createdAt: 1 }),
    { ...pin, newFilterExpression: { ...pin.newFilterExpression, createdAt: 2 } },
    fill({ attributeName: 'text', createdAt: 3 }),
    fill({ attributeName: 'note', createdAt: 4, logicalEvaluation: 'OR' }),
  );
  const written = ({ filterExpressions }: QueryState) =>
    filterExpressions
      .map(row => `${row.logicalEvaluation} ${row.groupStart ? '(' : ''}${row.attributeName}${row.groupEnd ? ')' : ''}`)
      .join(' ');
  const scan = queryReducer(query, { type: 'USE_INDEX', indexName: 'FORCE_SCAN' });
  expect(written(scan)).toBe('AND id AND (total AND text OR note)');
  // The other index would compare "total" with its sort key, as if it had no alternative.
  expect(scan.usableIndexes.map(index => index.IndexName)).toEqual(['table']);
  const back = queryReducer(scan, { type: 'USE_INDEX', indexName: 'table' });
  expect(back).toMatchObject({ forceScan: false, usedIndex: { IndexName: 'table' } });
  expect(written(back)).toBe(written(scan));
});

// The "OR" of "b" stands inside a group and that of "c" outside, so the Scan would need a group
// around both. Groups cannot be nested, and the same state object comes back.
test('a Scan that would need groups in a group is refused', () => {
  const query = after(
    pin,
    fill({ attributeName: 'a', groupStart: true }),
    fill({ attributeName: 'b', logicalEvaluation: 'OR', groupEnd: true }),
    fill({ attributeName: 'c', logicalEvaluation: 'OR' }),
  );
  expect(queryReducer(query, { type: 'USE_INDEX', indexName: 'FORCE_SCAN' })).toBe(query);
  expect(notifyError).toHaveBeenCalledOnce();
});

// In the first case "date" becomes the sort key of the table, and the untouched "Contains" gives
// way to "=". In the second, the operator has a value and stays, so the table's key no longer fits
// and another choice is made.
test('an operator that no sort key takes becomes "=", unless the user has given it a value', () => {
  const contains = { attributeName: 'date', operator: 'Contains' } as const;
  const begun = after(fill({ ...contains, attributeValue: '' }), pin);
  expect(begun.filterExpressions.find(row => row.sortQueryIndexName)).toMatchObject({ operator: '=' });
  const typed = after(fill({ ...contains, attributeValue: '2026-05' }), pin);
  expect(typed.filterExpressions).toContainEqual(expect.objectContaining(contains));
  expect(typed.usedIndex?.IndexName).not.toBe('table');
});

// ByCustomer would compare "total" as its sort key, which cannot take "!=". Changing it to "="
// would find exactly the excluded items, so no index is used. Once "id" is filled in, the table
// serves and "total" remains an ordinary filter.
test('a filter that leaves out values of a sort key never becomes one that finds them', () => {
  const excluding = fill({ id: 'a', attributeName: 'total', operator: '!=' });
  const state = after(excluding, fill({ attributeName: 'customer' }));
  expect(state.usedIndex).toBeUndefined();
  expect(state.filterExpressions.find(({ id }) => id === 'a')).toMatchObject({ operator: '!=' });
  const withOther = queryReducer(state, pin);
  expect(withOther.usedIndex?.IndexName).toBe('table');
});

// The key row is not moved to the front here: no key is released, so the rows keep the order of
// their creation and only "id" is marked.
test('alternatives among the other filters leave the Query as it is, wherever its key stands', () => {
  const [note, key] = [fill({ attributeName: 'note', createdAt: 1 }), fill({ attributeName: 'id', createdAt: 2 })];
  const filled = after({ type: 'SET_FILTER_EXPRESSIONS', filterExpressions: [] }, note, key);
  const state = queryReducer(filled, fill({ attributeName: 'text', createdAt: 3, logicalEvaluation: 'OR' }));
  expect(state.usedIndex?.IndexName).toBe('table');
  expect(state.filterExpressions.map(row => [row.attributeName, row.queryIndexName])).toEqual([
    ['note', undefined],
    ['id', 'table'],
    ['text', undefined],
  ]);
});

// These are the groups that make a Scan impossible. ByTotal shares the partition key "id", so no
// key row is released and nothing has to be regrouped.
test('another index that has the same key is taken whatever groups there are', () => {
  const grouped = after(
    pin,
    fill({ attributeName: 'a', groupStart: true }),
    fill({ attributeName: 'b', logicalEvaluation: 'OR', groupEnd: true }),
    fill({ attributeName: 'c', logicalEvaluation: 'OR' }),
    { type: 'USE_INDEX', indexName: 'ByTotal' },
  );
  expect(grouped.usedIndex?.IndexName).toBe('ByTotal');
});

// With "a" gone, "b" still says "OR" but is the first of the other filters. A Scan that kept it
// would ask for "id OR b", so it becomes "AND".
test('removing a filter never turns the key into an alternative', () => {
  const state = after(
    { type: 'SET_FILTER_EXPRESSIONS', filterExpressions: [] },
    pin,
    fill({ id: 'a', attributeName: 'a' }),
    fill({ attributeName: 'b', logicalEvaluation: 'OR' }),
    { type: 'REMOVE_FILTER_EXPRESSION', id: 'a' },
  );
  expect(state.usedIndex?.IndexName).toBe('table');
  const scan = queryReducer(state, { type: 'USE_INDEX', indexName: 'FORCE_SCAN' });
  expect(scan.filterExpressions.at(-1)).toMatchObject({ attributeName: 'b', logicalEvaluation: 'AND' });
});

// The new facts leave out ByCustomer, so the index is lost while both rows, the blank one and
// "customer", stay. Going to Customers starts afresh, and returning to Orders restores its rows
// and statement.
test('filters outlive new facts about their table, and another table in its place', () => {
  const [statusIndex] = ORDERS_SCHEMA.GlobalSecondaryIndexes!.slice(1);
  const counted = { ...ORDERS_SCHEMA, ItemCount: 900, GlobalSecondaryIndexes: [{ ...statusIndex!, ItemCount: 5 }] };
  const filled = after(fill({ attributeName: 'customer' }), { type: 'SET_SQL_QUERY', value: 'SELECT * FROM Orders' });
  const sameTable = queryReducer(filled, { ...showOrders, indexes: tableIndexes({ schema: counted }) });
  expect(sameTable.filterExpressions).toHaveLength(2);
  expect(sameTable).toMatchObject({ usedIndex: undefined, sqlQuery: 'SELECT * FROM Orders' });
  const otherTable = queryReducer(filled, { ...showOrders, tablePath: 'work#eu-west-1#Customers' });
  expect(otherTable.filterExpressions).toEqual([expect.objectContaining({ attributeName: '' })]);
  expect(otherTable.sqlQuery).toBe('');
  const back = queryReducer(otherTable, showOrders);
  expect(back).toMatchObject({ sqlQuery: 'SELECT * FROM Orders', filterExpressions: filled.filterExpressions });
});

// A pattern replaces the rows with blank comparisons, partition key first. An index without a sort
// key gets a single row.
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
