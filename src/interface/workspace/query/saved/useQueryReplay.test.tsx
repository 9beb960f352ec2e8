/*
 * Replays entries of the query history in a tab that shows the Orders table and checks what
 * follows from it. The helper mounts the real tab and query stores around the hook, fills them
 * through dispatched actions, calls the replay and collects the first new fetch request, the
 * selected tab and the query state. The fake platform records what is sent, so a missing request
 * shows that nothing ran. The last cases replay an entry of another table, which opens a new tab
 * instead of running here.
 */
import { render, renderHook, screen } from '@testing-library/react';
import { type PropsWithChildren, useContext } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../../test/support/fakePlatform';
import { ORDERS_SCHEMA } from '../../../../../test/support/ordersTab';
import { setPlatform } from '../../../platform';
import { getSelectedTab, TabsContext, TabsProvider } from '../../../state/tabs';
import { ToastContainer } from '../../../ui';
import type { FilterExpression, QueryIndex, QueryState } from '../../types';
import { tableIndexes } from '../request/tableIndexes';
import { newFilterExpression } from '../state/newFilterExpression';
import { QueryStateContext, QueryStateProvider } from '../state/QueryStateContext';
import type { QueryHistoryEntry } from './queryHistory';
import { savedQueryState } from './savedQueryState';
import { useQueryReplay } from './useQueryReplay';

vi.mock('../../../state/Notifications');

const ORDERS = 'work#eu-west-1#Orders';
const rows = [newFilterExpression({ attributeName: 'customer', attributeValue: '12' })];
const byCustomer = tableIndexes({ schema: ORDERS_SCHEMA }).find(({ IndexName }) => IndexName === 'ByCustomer')!;
let fake: FakePlatform;

// The platform is replaced before each test, so requests recorded in one test are not found in the
// next.
beforeEach(() => {
  localStorage.clear();
  fake = createFakePlatform();
  setPlatform(fake);
});

const Providers = ({ children }: PropsWithChildren) => (
  <TabsProvider>
    <QueryStateProvider>{children}</QueryStateProvider>
  </TabsProvider>
);

/** Replays the entry in a tab that shows the orders, and gives what the page then asked for, and the tab in front. */
function replay(entry: Partial<QueryHistoryEntry>) {
  const { result, rerender } = renderHook(
    () => {
      // The stores themselves are read, not a snapshot of their state, so getState gives the
      // result of a dispatch without waiting for a render.
      const tabs = useContext(TabsContext.storeContext);
      const query = useContext(QueryStateContext.storeContext);
      const tab = getSelectedTab(tabs.getState())!;
      return { tabs, query, tab, replay: useQueryReplay(tab) };
    },
    { wrapper: Providers },
  );
  const { tabs, query } = result.current;
  // The tab must exist before its details arrive, because the result is addressed by the key of
  // that tab.
  tabs.dispatch({ type: 'NEW_TAB', profileName: 'work', tablePath: ORDERS });
  const { key } = getSelectedTab(tabs.getState())!;
  tabs.dispatch({ type: 'TABLE_DETAILS_RESULT', payload: { path: ORDERS, key, Table: ORDERS_SCHEMA } });
  query.dispatch({ type: 'SET_INDEXES', indexes: tableIndexes({ schema: ORDERS_SCHEMA }), tablePath: ORDERS });
  // This has to follow SET_INDEXES: a state that belongs to no table yet is replaced by a new one
  // when its first table is set, and typed text would go with it.
  query.dispatch({ type: 'SET_SQL_QUERY', value: 'SELECT typed' });
  // The hook holds on to the tab it was called with. Without this render that tab would lack the
  // path and schema of Orders, and replay would open a new tab instead of running here.
  rerender();
  const before = fake.sentOn('FETCH_DATA_REQUEST').length;
  result.current.replay({ tablePath: ORDERS, filteringType: 'SIMPLE', createdAt: '', ...entry });
  // Requests from before the replay are cut off. The result is undefined when the replay asked for
  // nothing.
  const request = fake.sentOn('FETCH_DATA_REQUEST').slice(before)[0];
  return { request, tab: getSelectedTab(tabs.getState())!, query: query.getState() };
}

// The first entry names no index, so it is loaded with forceScan set; the second names ByCustomer
// and runs as a Query on it.
test('filters run as they ran before, and leave the statement alone that is being typed', () => {
  // No sort key can be compared this way.
  const contained = newFilterExpression({ attributeName: 'total', operator: 'In', attributeValue: '1, 2' });
  const scan = replay({ sorvantaParams: [...rows, contained] });
  expect(scan.request?.operationType).toBe('SCAN');
  expect(scan.request?.params?.FilterExpression).toContain(' IN (');
  const query = replay({ sorvantaParams: rows, usedIndex: byCustomer });
  expect(query.request?.params?.IndexName).toBe('ByCustomer');
  expect(query.query.sqlQuery).toBe('SELECT typed');
});

// Neither channel may carry the statements, although the second one merely reads. The text that
// was replaced is offered in a toast.
test('statements that write are shown, and the user runs them or goes back to what was typed there', async () => {
  const sqlQuery = 'DELETE FROM Orders; SELECT 1';
  const { request, tab, query } = replay({ sqlQuery });
  expect([tab.filteringType, query.sqlQuery, request?.sql]).toEqual(['SQL', sqlQuery, undefined]);
  expect(fake.sentOn('EXECUTE_STATEMENT_REQUEST')).toEqual([]);
  render(<ToastContainer />);
  await screen.findByText(/^No longer in the filter bar: "SELECT typed"/);
});

// The cut-off JSON must reach the editor unchanged, so that the user can complete it.
test('parameters that cannot be read are shown and ask for nothing', () => {
  const { request, tab, query } = replay({ query: '{"Limit": ' });
  expect([tab.filteringType, query.rawQuery, request]).toEqual(['QUERY', '{"Limit": ', undefined]);
});

// Both Scan entries are saved without an index and so with forceScan set. It survives for
// "customer", which ByCustomer could serve, but is dropped for "note", which is no key.
test.each<{ why: string; row: Partial<FilterExpression>; usedIndex?: QueryIndex; runs: Partial<QueryState> }>([
  { why: 'a Query', row: {}, usedIndex: byCustomer, runs: { usedIndex: expect.objectContaining(byCustomer) } },
  { why: 'a Scan that the user wanted', row: {}, runs: { usedIndex: undefined, forceScan: true } },
  { why: 'a Scan for want of an index', row: { attributeName: 'note' }, runs: { forceScan: false } },
])('$why of another table opens a tab for it and stays what it was', ({ row, usedIndex, runs }) => {
  const tablePath = 'home#us-east-1#Customers';
  const sorvantaParams = rows.map(filled => ({ ...filled, ...row }));
  const { tab } = replay({ tablePath, sorvantaParams, usedIndex });
  expect(tab).toMatchObject({
    tablePath,
    profileName: 'home',
    initialFiltersValue: { filterExpressions: sorvantaParams },
  });
  expect(savedQueryState(tab.initialFiltersValue!, { tablePath, schema: ORDERS_SCHEMA })).toMatchObject(runs);
});
