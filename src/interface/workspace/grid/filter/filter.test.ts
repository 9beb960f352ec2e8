/*
 * Follows a filter from a clicked value to the query that runs it. `filterRowFor` turns path and
 * value into a row, `addFilterRow` joins it to the rows that are there, and `preferIndex` then
 * looks for an index that serves them. The states are made by the real reducer, so groups and
 * indexes come about as they do in the app.
 */
import { expect, test } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import type { LosslessValue } from '../../../../shared/values';
import { tableIndexes } from '../../query/request/tableIndexes';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import { newQueryState, queryReducer } from '../../query/state/queryReducer';
import type { FilterExpression, QueryState } from '../../types';
import { addFilterRow, preferIndex } from './addFilterRow';
import { filterRowFor, type ValueFilter } from './filterRowFor';

// A path of one step stays a literal name, dot included; a longer one is written as a document
// path. Null has no value to compare with, so the operator itself changes.
test.each<[filter: ValueFilter, row: Partial<FilterExpression>]>([
  [
    { path: ['a.b'], value: 'x', operator: '=' },
    { attributeName: 'a.b', attributePathMode: 'Literal attribute', attributeType: 'String', attributeValue: 'x' },
  ],
  [
    { path: ['lines', 0, 'unit price'], value: { $number: '12345678901234567890' }, operator: '>' },
    {
      attributeName: 'lines[0]["unit price"]',
      attributePathMode: 'Document path',
      attributeType: 'Number',
      operator: '>',
    },
  ],
  [{ path: ['a'], value: null, operator: '=' }, { operator: 'Is Null' }],
  [{ path: ['a'], value: null, operator: '!=' }, { operator: 'Is Not Null' }],
])('%j becomes a filter of the same type', (filter, row) => {
  expect(filterRowFor(filter)).toMatchObject(row);
});

// Undefined has no type at all, while maps, lists and sets have types that no filter row can hold.
test.each<LosslessValue | undefined>([undefined, {}, [], { $set: [1] }])('%j cannot be filtered by', value => {
  expect(() => filterRowFor({ path: ['a'], value, operator: '=' })).toThrow(/^Choose a string/);
});

const indexes = tableIndexes(ordersTab());
/**
 * Rows are created in the order given, unless one brings its own `createdAt`.
 */
const withRows = (...rows: Partial<FilterExpression>[]): QueryState =>
  queryReducer(
    { ...newQueryState(), indexes },
    {
      type: 'SET_FILTER_EXPRESSIONS',
      filterExpressions: rows.map((row, index) => newFilterExpression({ createdAt: index, ...row })),
    },
  );
/**
 * Zero is no later than any row that is there; `addFilterRow` raises it above the latest, so after
 * rows 0 and 1 it becomes 2.
 */
const added = (attributeName: string, operator: FilterExpression['operator'] = '=') =>
  newFilterExpression({ attributeName, operator, createdAt: 0 });

test('a condition joins all rows that are there, not only the last', () => {
  const state = withRows(
    { attributeName: 'a' },
    { attributeName: 'b', logicalEvaluation: 'OR' },
    { attributeName: '' },
  );
  // AND binds more tightly than OR, so without the group `a OR b AND c` would let items through
  // that meet only `a`. The row without a name is left out.
  const { filterExpressions } = addFilterRow(state, 'SIMPLE', added('c'));
  expect(filterExpressions).toMatchObject([
    { attributeName: 'a', groupStart: true },
    { attributeName: 'b', groupEnd: true },
    { attributeName: 'c' },
  ]);
  // Joining another condition to `(a OR b) OR d` would take a group within a group, which rows
  // can't express.
  const grouped = withRows(
    { attributeName: 'a', groupStart: true },
    { attributeName: 'b', logicalEvaluation: 'OR', groupEnd: true },
    { attributeName: 'd', logicalEvaluation: 'OR' },
  );
  expect(() => addFilterRow(grouped, 'SIMPLE', added('c'))).toThrow(/a group around their groups/);
  // In SQL mode the rows aren't taken over, so their groups don't matter and the new row stands
  // alone.
  expect(addFilterRow(grouped, 'SQL', added('c')).filterExpressions).toHaveLength(1);
});

test('the key stays apart from alternatives that a condition joins', () => {
  const state = withRows(
    { attributeName: 'id' },
    { attributeName: 'a' },
    { attributeName: 'b', logicalEvaluation: 'OR' },
  );
  // The result reads `id AND (a OR b) AND c`: the group opens at `a`, as a key condition inside
  // the alternatives could not serve a key lookup.
  for (const name of ['c', 'date']) {
    expect(addFilterRow(state, 'SIMPLE', added(name, '!=')).filterExpressions).toMatchObject([
      { attributeName: 'id' },
      { attributeName: 'a', groupStart: true },
      { attributeName: 'b', groupEnd: true },
      { attributeName: name, operator: '!=' },
    ]);
  }
});

test('an index goes on serving unless the condition names one of its keys', () => {
  const state = withRows({ attributeName: 'customer', attributeType: 'Number' });
  expect(state.usedIndex?.IndexName).toBe('ByCustomer');
  expect(addFilterRow(state, 'SIMPLE', added('note'))).toMatchObject({ usedIndex: state.usedIndex, forceScan: false });
  // `total` is a key of ByCustomer, so the index is given up and the query scans.
  expect(addFilterRow(state, 'SIMPLE', added('total', '!='))).toMatchObject({ usedIndex: undefined, forceScan: true });
});

test('a filter that runs at once takes an index only where it finds the same', () => {
  // `addFilterRow` alone would leave this a scan, since no index was in use before; `preferIndex`
  // lifts `forceScan` and finds the table's own key.
  const byKey = preferIndex(addFilterRow(newQueryStateWithIndexes(), 'SIMPLE', added('id')));
  expect(byKey.usedIndex?.IndexName).toBe('table');
  // When no usable index fits, `preferIndex` returns the state it was given, so the scan and the
  // operator `Contains` both stay.
  const unlikeKey = preferIndex(addFilterRow(withRows({ attributeName: 'id' }), 'SIMPLE', added('date', 'Contains')));
  expect(unlikeKey).toMatchObject({ usedIndex: undefined, forceScan: true });
  expect(unlikeKey.filterExpressions.at(-1)?.operator).toBe('Contains');
  // Here the unlike operator is in the older row, and it must survive as it was written even
  // though `id` is a key.
  const besideUnlikeKey = addFilterRow(withRows({ attributeName: 'date', operator: '!=' }), 'SIMPLE', added('id'));
  expect(preferIndex(besideUnlikeKey).filterExpressions[0]?.operator).toBe('!=');
});

/**
 * May stand below the tests because their callbacks run after the whole module; a table of
 * `test.each` could not use it.
 */
const newQueryStateWithIndexes = () => ({ ...newQueryState(), indexes });
