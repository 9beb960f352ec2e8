/*
 * Checks which notes accompany the rows by rendering them for made-up tabs and reading the
 * elements with the role "status". Tests that need filters wrap the notes in a QueryStateProvider
 * with a Bar, which hands out dispatch, so they must render before they dispatch. Later draws
 * change the fields of the tab while the provider keeps its state.
 */
import { act, render, screen } from '@testing-library/react';
import { useContext } from 'react';
import { expect, test } from 'vitest';
import { ordersTab } from '../../../../../test/support/ordersTab';
import type { TabRecord } from '../../../state/tabs';
import { buildFetchParams } from '../../query/request/fetchParams';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import { QueryStateContext, QueryStateProvider } from '../../query/state/QueryStateContext';
import type { QueryAction } from '../../query/state/queryReducer';
import type { FilterExpression } from '../../types';
import { OtherQueryNote } from './OtherQueryNote';
import { ResultNotes } from './ResultNotes';

const error = { kind: 'other', name: 'ValidationException', message: 'Broken' } as const;
/**
 * There is no lastKey here, so together with an error the rows count as those of an earlier query.
 * A case that adds lastKey has a place to go on from and expects no note.
 */
const stats = { miliseconds: 1, items: 1, bytes: 1, scannedCount: 1, consumedCapacity: 1, pages: 1 };
/**
 * The index name decides the note: ByStatus is expected to come with a list of the attributes it
 * holds, ByCustomer without one.
 */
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
  // The changes come last and replace whole fields: the COUNT cases have no items, and their
  // number comes from stats.items, with 1200 written as 1,200.
  render(<ResultNotes tab={ordersTab({ data: { Items: [{ id: 'A' }] }, stats, ...changes })} />);
  // The whole list is compared, so an unexpected extra note fails as well. The text of a button
  // belongs to its note, hence "now.Refetch" without a blank.
  expect(screen.queryAllByRole('status').map(note => note.textContent)).toEqual(notes);
});

test.each([
  [
    { attributeName: 'color', attributeValue: 'red' },
    ['The last search was for color = "red". The filters are hidden.'],
  ],
  [{}, []],
])('without the filter bar, the rows say what they were asked for with: %j', (filter, notes) => {
  // The sentence is worded from this request alone, as no query state is provided. A filter with
  // nothing filled in asks for all items and needs no note.
  const rowsRequest = buildFetchParams(ordersTab(), [newFilterExpression(filter)], true);
  render(<ResultNotes tab={ordersTab({ data: { Items: [{ id: 'A' }] }, stats, rowsRequest })} hasFilterBar={false} />);
  expect(screen.queryAllByRole('status').map(note => note.textContent)).toEqual(notes);
});

test('rows that stand there while a slow query is answered are told to be older', async () => {
  render(<ResultNotes tab={ordersTab({ data: { Items: [{ id: 'A' }] }, stats, isDataLoading: true })} />);
  // The note starts out hidden, so a quick answer does not make it flash.
  expect(screen.queryByRole('status')).toBeNull();
  await screen.findByText('No answer yet. Until it comes, these rows are those of an earlier query.');
});

/**
 * Set anew whenever Bar renders, so it belongs to the provider that was rendered last.
 */
let dispatch: (action: QueryAction) => void;
function Bar() {
  dispatch = useContext(QueryStateContext).dispatch;
  return null;
}

test('rows of another query than the one in the filter bar are told to be', () => {
  // Builds new rows on each call, so the later match with "red" shows that filters are compared by
  // what they ask for and not by identity.
  const filter = (attributeValue: string) => [newFilterExpression({ attributeName: 'color', attributeValue })];
  const draw = (fields: Partial<TabRecord>) => (
    <QueryStateProvider>
      <Bar />
      <OtherQueryNote tab={ordersTab({ data: { Items: [{ id: 'A' }] }, stats, ...fields })} />
    </QueryStateProvider>
  );
  // The request for red is the one that gave the rows; the one for blue serves further down as a
  // newer read whose rows are still to come.
  const [rowsRequest, lastParamsUsed] = ['red', 'blue'].map(color =>
    buildFetchParams(ordersTab(), filter(color), true),
  );
  const view = render(draw({ rowsRequest }));
  const fillIn = (filterExpressions: FilterExpression[]) =>
    act(() => dispatch({ type: 'SET_FILTER_EXPRESSIONS', filterExpressions }));
  const note = () => screen.queryByRole('status')?.textContent;
  // The filters are still on their way to this table.
  expect(note()).toBeUndefined();
  // From here on the query state names the same table as the tab. Its filters are still empty,
  // which already differs from a search for red.
  act(() => dispatch({ type: 'SET_INDEXES', indexes: [], tablePath: ordersTab().tablePath }));
  expect(note()).toBe('The last search was for color = "red". The query in the filter bar is another one.');
  fillIn(filter('green'));
  expect(note()).toContain('color = "red"');
  // Rows that are read again with every minute must not jump each time.
  view.rerender(draw({ rowsRequest, isDataLoading: true }));
  expect(note()).toContain('color = "red"');
  // The read under way is now for blue, so other rows are expected and the note steps aside. In
  // the draw before, the same rows were being read again and it stayed.
  view.rerender(draw({ rowsRequest, isDataLoading: true, lastParamsUsed }));
  expect(note()).toBeUndefined();
  view.rerender(draw({ rowsRequest }));
  fillIn(filter('red'));
  expect(note()).toBeUndefined();
  // The mode is still SIMPLE here, so a filter for red stands over rows that a statement has read.
  const byStatement = { operationType: 'SCAN', sql: 'SELECT * FROM "Orders"' } as const;
  view.rerender(draw({ rowsRequest: byStatement }));
  expect(note()).toMatch(/^The last search was an SQL statement/);
  // An empty editor is no other query.
  view.rerender(draw({ rowsRequest: byStatement, filteringType: 'SQL' }));
  // An empty text splits into no statements, and in SQL mode anything but exactly one statement
  // counts as run.
  expect(note()).toBeUndefined();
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
  // A SELECT of id alone is no whole read, so its row is not kept for comparison and the empty
  // result has nothing to speak from. After a SELECT of * the row is kept, and it has no "color".
  const view = render(draw({ data: { Items: [{ id: 'A' }] }, rowsRequest: { operationType: 'SCAN', sql } }));
  // The filters must match the request of the next draw, or the empty result would not count as
  // theirs and no note would come in either case.
  act(() => dispatch({ type: 'SET_FILTER_EXPRESSIONS', filterExpressions }));
  view.rerender(draw({ data: { Items: [] }, rowsRequest }));
  expect(screen.queryAllByRole('status').map(note => note.textContent)).toEqual(notes);
});
