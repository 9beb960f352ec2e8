/*
 * Checks what executeQuery asks the store to fetch, what it remembers and what it tells the user.
 * Each test runs queries through one helper, which collects the parameters of the fetch requests
 * in a shared list, and then compares that list, the query history and the calls of the mocked
 * notices. The list, the storage and the calls are reset before each test, so the counts hold for
 * one test alone.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import type { FetchParams } from '../../../../shared/protocol/tables';
import { notifyError, withdrawNotice } from '../../../state/Notifications';
import type { FilteringType, TabsAction } from '../../../state/tabs';
import type { QueryState } from '../../types';
import { rememberParameters } from '../parameters/rememberedParameters';
import { readQueryHistory } from '../saved/queryHistory';
import { newFilterExpression } from '../state/newFilterExpression';
import { newQueryState } from '../state/queryReducer';
import { type ExecuteQueryOptions, executeQuery } from './executeQuery';

// Vitest moves this call above the imports, so executeQuery gets the mocked notices too.
vi.mock('../../../state/Notifications');

/**
 * The last read of the tab. Where a query cannot run or may not, the tests expect this very
 * request again.
 */
const earlier = { tablePath: 'work#eu-west-1#Orders', key: 't', operationType: 'SCAN', sql: 'SELECT 1' } as const;
let dispatched: (FetchParams | undefined)[];

beforeEach(() => {
  localStorage.clear();
  vi.clearAllMocks();
  dispatched = [];
});

/**
 * The last request belongs to the tab and not to the options, so it is taken out before they are
 * passed on. Actions other than a fetch are not collected.
 */
function run(
  mode: FilteringType,
  filled: Partial<QueryState>,
  options: ExecuteQueryOptions & { lastParamsUsed?: FetchParams } = {},
): void {
  const { lastParamsUsed, ...rest } = options;
  const dispatch = (action: TabsAction) => {
    if (action.type === 'FETCH_DATA_REQUEST') dispatched.push(action.params);
  };
  executeQuery(ordersTab({ key: 't', lastParamsUsed }), { ...newQueryState(), ...filled }, mode, dispatch, rest);
}

// Six runs fetch six times but leave three entries, newest first: the two equal runs share one,
// the run without a value has none, and the last one switches the history off.
test('every way of filtering fetches once and is remembered once', () => {
  const rows = [newFilterExpression({ attributeName: 'note', attributeValue: 'x' })];
  run('SIMPLE', { filterExpressions: rows });
  run('SIMPLE', { filterExpressions: rows });
  run('SIMPLE', {});
  run('QUERY', { rawQuery: '{"TableName": "Orders", "Limit": 12345678901234567890}' });
  run('SQL', { sqlQuery: 'SELECT * FROM Orders; -- all' });
  run('SQL', { sqlQuery: 'SELECT 2' }, { recordHistory: false });
  expect(dispatched).toHaveLength(6);
  // The number lies above 2^53, where a double no longer holds every integer, so it must arrive as
  // its digits.
  expect(dispatched[3]?.params).toMatchObject({ Limit: { $number: '12345678901234567890' } });
  // The comment after the semicolon does not count as a second statement, which would have needed
  // a confirmation.
  expect(dispatched[4]).toMatchObject({ sql: 'SELECT * FROM Orders; -- all', operationType: 'SCAN' });
  expect(readQueryHistory().map(entry => entry.filteringType)).toEqual(['SQL', 'QUERY', 'SIMPLE']);
});

test.each([
  { mode: 'QUERY', filled: { rawQuery: '{"a": ' }, title: 'Failed to parse JSON!' },
  { mode: 'QUERY', filled: { rawQuery: '[]' }, title: 'Failed to parse JSON!' },
  {
    mode: 'SIMPLE',
    filled: { filterExpressions: [newFilterExpression({ attributeName: '["a"].', attributeValue: 'x' })] },
    title: 'Invalid filter value',
  },
] as const)('$filled is refused with "$title", which goes once a query runs', ({ mode, filled, title }) => {
  run(mode, filled as Partial<QueryState>);
  expect(notifyError).toHaveBeenCalledExactlyOnceWith(expect.any(Error), title, undefined, 'query of t');
  expect([dispatched, readQueryHistory()]).toEqual([[], []]);
  // The notice may go only when a later query can run, which the next run shows.
  expect(withdrawNotice).not.toHaveBeenCalled();
  run('SIMPLE', {});
  expect(withdrawNotice).toHaveBeenCalledWith('error', 'query of t');
});

test.each(["INSERT INTO Orders VALUE {'id': '1'}", 'SELECT 1; SELECT 2', '-- all\nDELETE FROM Orders'])(
  '%s never runs without a confirmation',
  sqlQuery => {
    const onStatementBatch = vi.fn();
    run('SQL', { sqlQuery }, { onStatementBatch });
    // Two reads need a confirmation as well, because there is more than one statement. The texts
    // without "; " are handed over as a list of one.
    expect(onStatementBatch).toHaveBeenCalledExactlyOnceWith(sqlQuery.split('; '));
    expect(dispatched).toEqual([]);

    run('SQL', { sqlQuery }, { lastParamsUsed: earlier });
    // Here the last request holds the refused text itself. Repeating it would run it after all, so
    // a plain read of the table is expected.
    run('SQL', { sqlQuery }, { lastParamsUsed: { ...earlier, sql: sqlQuery } });
    expect(dispatched).toEqual([earlier, expect.objectContaining({ params: { TableName: 'Orders', Limit: 100 } })]);
  },
);

test('a refresh uses the values that were entered last', () => {
  const sqlQuery = "SELECT * FROM Orders WHERE id = '{{id}}' AND n = {{n}}";
  run('SQL', { sqlQuery }, { parameters: 'remembered' });
  // Has to stand before the next run, which lacks the values too and notifies a second time.
  expect(notifyError).toHaveBeenCalledExactlyOnceWith(
    'No value is known for {{id}}, {{n}}; run the query once first.',
    'Cannot refresh',
    undefined,
    'query of t',
  );
  run('SQL', { sqlQuery }, { parameters: 'remembered', lastParamsUsed: earlier });
  rememberParameters('work#eu-west-1#Orders', { id: 'A', n: '1' });
  run('SQL', { sqlQuery }, { parameters: 'remembered' });
  rememberParameters('favorite', { id: 'F', n: '2' });
  // The values kept for the favorite win over those kept for the table.
  run('SQL', { sqlQuery, favoriteId: 'favorite' }, { parameters: 'remembered' });
  expect(dispatched.map(request => request?.sql)).toEqual([
    earlier.sql,
    "SELECT * FROM Orders WHERE id = 'A' AND n = 1",
    "SELECT * FROM Orders WHERE id = 'F' AND n = 2",
  ]);
});

test('a filter that lacks a value does not pass for applied when the last rows are read again', () => {
  const rows = [newFilterExpression({ attributeName: 'id', attributeValue: '{{id}}' })];
  run('SIMPLE', { filterExpressions: rows }, { parameters: 'remembered', lastParamsUsed: earlier });
  expect(dispatched).toEqual([earlier]);
  expect(vi.mocked(notifyError).mock.lastCall?.[0]).toContain('No value is known for {{id}}');
});

// The first row opens a group that no row closes, so the last request is repeated instead of a
// search without brackets.
test('a refresh leaves filters alone whose groups are not complete', () => {
  const rows = [
    newFilterExpression({ attributeName: 'a', groupStart: true }),
    newFilterExpression({ attributeName: 'b', logicalEvaluation: 'OR' }),
  ];
  run('SIMPLE', { filterExpressions: rows }, { parameters: 'remembered', lastParamsUsed: earlier });
  expect(dispatched).toEqual([earlier]);
});

test('a full storage does not stop a query', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  run('SQL', { sqlQuery: 'SELECT 1' });
  // Restored before the check, so that a failure there does not leave the storage broken for later
  // tests.
  vi.restoreAllMocks();
  expect(dispatched).toHaveLength(1);
});
