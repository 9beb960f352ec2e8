import { act, render, screen } from '@testing-library/react';
import { useContext } from 'react';
import { expect, test } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import type { TabRecord } from '../../../state/tabs';
import { buildFetchParams } from '../../query/request/fetchParams';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import { QueryStateContext, QueryStateProvider } from '../../query/state/QueryStateContext';
import type { QueryAction } from '../../query/state/queryReducer';
import { ResultNotes } from './ResultNotes';

const error = { kind: 'other', name: 'ValidationException', message: 'Broken' } as const;
const stats = { miliseconds: 1, items: 1, bytes: 1, scannedCount: 1, consumedCapacity: 1, pages: 1 };
const readFrom = (IndexName: string) =>
  ({ operationType: 'QUERY', params: { TableName: 'Orders', IndexName } }) as const;
const isOfIndex = 'These rows come from index ByStatus, which holds only some attributes of each item.';

test.each<[string, Partial<TabRecord>, string[]]>([
  ['of a failed query', { error }, ['The last query failed. These rows are still the result of an earlier query.']],
  ['of a query that failed on its way', { error, stats: { ...stats, lastKey: { id: 'A' } } }, []],
  ['while they are read again', { error, isDataLoading: true }, []],
  [
    'of a query that was paused at once, after one that failed',
    { error, stats: { ...stats, stopReason: 'cancelled' } },
    ['The last query was paused before any item came. These rows are still the result of an earlier query.'],
  ],
  ['of an index with some attributes', { rowsRequest: readFrom('ByStatus') }, [isOfIndex]],
  [
    'that were only counted',
    {
      rowsRequest: { operationType: 'SCAN', params: { TableName: 'Orders', Select: 'COUNT' } },
      data: { Items: [] },
      stats: { ...stats, items: 1200 },
    },
    ['This request only counts items: 1,200 found.'],
  ],
  [
    'that the user must read again',
    { isOutdated: true },
    ['Items were changed since these rows were read. Refetch to see which belong here now.Refetch'],
  ],
  [
    'of which only some were counted',
    {
      rowsRequest: { operationType: 'SCAN', params: { TableName: 'Orders', Select: 'COUNT' } },
      data: { Items: [] },
      stats: { ...stats, items: 1000 },
      hasMore: true,
    },
    ['This request only counts items: 1,000 found so far, and more are left to count.'],
  ],
  ['of an index with all attributes', { rowsRequest: readFrom('ByCustomer') }, []],
])('over the rows %s stands what they are', (_rows, changes, notes) => {
  render(<ResultNotes tab={ordersTab({ data: { Items: [{ id: 'A' }] }, stats, ...changes })} />);
  expect(screen.queryAllByRole('status').map(note => note.textContent)).toEqual(notes);
});

test.each([
  [
    { attributeName: 'color', attributeValue: 'red' },
    ['The last search was for color = "red". The filters are hidden.'],
  ],
  [{}, []],
])('without the filter bar, the rows say what they were asked for with: %j', (filter, notes) => {
  const rowsRequest = buildFetchParams(ordersTab(), [newFilterExpression(filter)], true);
  render(<ResultNotes tab={ordersTab({ data: { Items: [{ id: 'A' }] }, stats, rowsRequest })} hasFilterBar={false} />);
  expect(screen.queryAllByRole('status').map(note => note.textContent)).toEqual(notes);
});

test('rows that stand there while a slow query is answered are told to be older', async () => {
  render(<ResultNotes tab={ordersTab({ data: { Items: [{ id: 'A' }] }, stats, isDataLoading: true })} />);
  expect(screen.queryByRole('status')).toBeNull();
  await screen.findByText('No answer yet. Until it comes, these rows are those of an earlier query.');
});

let dispatch: (action: QueryAction) => void;
function Bar() {
  dispatch = useContext(QueryStateContext).dispatch;
  return null;
}

test('rows that are read again under another filter are told to be those of the last one, but not while it is typed', () => {
  const filter = (attributeValue: string) => [
    { ...newFilterExpression({ attributeName: 'color', attributeValue }), id: 'typed' },
  ];
  const tabReading = (requestKey: string, value?: string) => {
    const request = buildFetchParams(ordersTab(), value ? filter(value) : [], true);
    return ordersTab({
      data: { Items: [{ id: 'A' }] },
      stats,
      requestKey,
      lastParamsUsed: request,
      rowsRequest: request,
    });
  };
  const draw = (tab: TabRecord) => (
    <QueryStateProvider>
      <Bar />
      <ResultNotes tab={tab} />
    </QueryStateProvider>
  );
  const view = render(draw(tabReading('opened')));
  const type = (value: string) =>
    act(() => dispatch({ type: 'SET_FILTER_EXPRESSIONS', filterExpressions: value ? filter(value) : [] }));
  const note = () => screen.queryByRole('status')?.textContent;
  act(() => {
    dispatch({ type: 'SET_INDEXES', indexes: [], tablePath: ordersTab().tablePath });
    dispatch({ type: 'SET_FILTER_EXPRESSIONS', filterExpressions: [{ ...newFilterExpression(), id: 'typed' }] });
  });
  expect(note()).toBeUndefined();

  type('red');
  expect(note()).toBeUndefined();
  view.rerender(draw(tabReading('run', 'red')));
  type('green');
  expect(note()).toBeUndefined();
  view.rerender(draw(tabReading('again', 'red')));
  expect(note()).toBe('The last search was for color = "red". The query in the filter bar is another one.');
  type('red');
  expect(note()).toBeUndefined();
  act(() => dispatch({ type: 'REMOVE_ALL_FILTER_EXPRESSIONS' }));
  expect(note()).toContain('The last search was for color = "red"');
  type('');
  view.rerender(draw(tabReading('cleared')));
  expect(note()).toBeUndefined();

  // Nothing found is no word on a filter that has not run.
  type('red');
  view.rerender(draw({ ...tabReading('none', 'red'), data: { Items: [] } }));
  expect(screen.queryByText(/is another one/)).toBeNull();
  type('green');
  screen.getByText(/is another one/);
});

test.each([
  ['id', []],
  ['*', ['The last row found here had no attribute "color". Others may have it.']],
])('after a SELECT of %s, an empty result speaks only of what the rows before it had', (selected, notes) => {
  const filterExpressions = [newFilterExpression({ attributeName: 'color', attributeValue: 'red' })];
  const rowsRequest = buildFetchParams(ordersTab(), filterExpressions, true);
  const draw = (changes: Partial<TabRecord>) => (
    <QueryStateProvider>
      <Bar />
      <ResultNotes tab={ordersTab({ stats, lastParamsUsed: rowsRequest, ...changes })} />
    </QueryStateProvider>
  );
  const sql = `SELECT ${selected} FROM "Orders"`;
  const view = render(draw({ data: { Items: [{ id: 'A' }] }, rowsRequest: { operationType: 'SCAN', sql } }));
  act(() => dispatch({ type: 'SET_FILTER_EXPRESSIONS', filterExpressions }));
  view.rerender(draw({ data: { Items: [] }, rowsRequest }));
  expect(screen.queryAllByRole('status').map(note => note.textContent)).toEqual(notes);
});

test('filters that come back after a statement are told to be older than its rows', () => {
  const rowsRequest = { operationType: 'SCAN', sql: 'SELECT * FROM "Orders"' } as const;
  const draw = (filteringType: TabRecord['filteringType']) => (
    <QueryStateProvider>
      <Bar />
      <ResultNotes tab={ordersTab({ data: { Items: [{ id: 'A' }] }, stats, rowsRequest, filteringType })} />
    </QueryStateProvider>
  );
  const view = render(draw('SQL'));
  const filterExpressions = [newFilterExpression({ attributeName: 'color', attributeValue: 'red' })];
  act(() => dispatch({ type: 'SET_FILTER_EXPRESSIONS', filterExpressions }));
  expect(screen.queryByRole('status')).toBeNull();
  view.rerender(draw('SIMPLE'));
  expect(screen.getByRole('status').textContent).toMatch(/^The last search was an SQL statement/);
});
