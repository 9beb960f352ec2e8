/*
 * Runs the hook inside the real tab and query providers, with a fake platform that records
 * requests and a mocked notifier. One rendered hook goes through three situations in turn: rows
 * from a filter, rows from a statement on the same table, and rows from a statement on another.
 * Each step builds on the state that the one before has left.
 */
import { act, renderHook } from '@testing-library/react';
import { useContext } from 'react';
import { expect, test, vi } from 'vitest';
import { createFakePlatform } from '../../../../../test/support/fakePlatform';
import { ordersTab } from '../../../../../test/support/ordersTab';
import { setPlatform } from '../../../platform';
import { notifyInfo } from '../../../state/Notifications';
import { getSelectedTab, type TabRecord, TabsContext, TabsProvider } from '../../../state/tabs';
import { rememberParameters } from '../../query/parameters/rememberedParameters';
import { typedQueriesOf } from '../../query/run/typedQueries';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import { QueryStateContext, QueryStateProvider } from '../../query/state/QueryStateContext';
import { useValueFilters } from './useValueFilters';

// Vitest hoists this above the imports, so `notifyInfo` is a mock function whose calls can be
// checked.
vi.mock('../../../state/Notifications');

test('a filter that runs at once keeps the values of the parameters beside it, and tells when it leaves a statement behind', () => {
  const fake = createFakePlatform();
  setPlatform(fake);
  const { tablePath, schema } = ordersTab();
  // Must come before the filter runs, which has nobody to ask for the value of `{{customer}}`.
  rememberParameters(tablePath, { customer: '12' });
  // Laid over the tab at every render. Changing it doesn't make React draw anew, hence each
  // `rerender()` below.
  const shownTab: Partial<TabRecord> = {};
  const { result, rerender } = renderHook(
    () => {
      const tabs = useContext(TabsContext);
      const tab = getSelectedTab(tabs.state) ?? ordersTab();
      // The spread comes last, so that `shownTab` wins over the real tab.
      return { tabs, query: useContext(QueryStateContext), filters: useValueFilters({ ...tab, schema, ...shownTab }) };
    },
    {
      wrapper: ({ children }) => (
        <TabsProvider>
          <QueryStateProvider>{children}</QueryStateProvider>
        </TabsProvider>
      ),
    },
  );
  const byCustomer = newFilterExpression({ attributeName: 'customer', attributeValue: '{{customer}}' });
  act(() => {
    result.current.tabs.dispatch({ type: 'NEW_TAB', profileName: 'work', tablePath });
    result.current.query.dispatch({ type: 'SET_FILTER_EXPRESSIONS', filterExpressions: [byCustomer] });
  });
  act(() => result.current.filters.filterAtOnce({ path: ['note'], value: 'gift', operator: '=' }));
  // The newest request counts. The remembered text "12" has replaced the placeholder and is sent
  // as the number 12, beside the new value.
  const { params } = fake.sentOn('FETCH_DATA_REQUEST').at(-1)!;
  expect(Object.values(params!.ExpressionAttributeValues!)).toEqual([12, 'gift']);
  expect(notifyInfo).not.toHaveBeenCalled();

  const sql = 'SELECT * FROM Orders WHERE total = 5';
  // The tab now shows rows of a statement, whose conditions can't be carried over into filter
  // rows, so the user has to be told.
  Object.assign(shownTab, { filteringType: 'SQL', rowsRequest: { operationType: 'SCAN', sql } });
  rerender();
  act(() => result.current.filters.addFilterFromValue(['note'], 'voucher', false));
  expect(notifyInfo).toHaveBeenCalledWith(expect.stringMatching(/^This filter stands alone/));
  // One click makes it again, so nobody is asked before it goes.
  expect(typedQueriesOf(result.current.query.state)).toEqual([]);

  // The tab still belongs to the orders table while its rows come from Users, so a filter would
  // search the wrong table.
  Object.assign(shownTab, { rowsRequest: { operationType: 'SCAN', sql: 'SELECT * FROM Users' } });
  rerender();
  // Wrapped in a function, so that `expect` can catch what it throws.
  const filterOther = () => result.current.filters.addFilterFromValue(['note'], 'voucher', false);
  expect(filterOther).toThrow('These rows come from table Users.');
});
