import { act, renderHook } from '@testing-library/react';
import { useContext } from 'react';
import { expect, test } from 'vitest';
import { createFakePlatform } from '../../../../../test/support/fakePlatform';
import { ordersTab } from '../../../../../test/support/ordersTab';
import { setPlatform } from '../../../platform';
import { getSelectedTab, TabsContext, TabsProvider } from '../../../state/tabs';
import { rememberParameters } from '../../query/parameters/rememberedParameters';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import { QueryStateContext, QueryStateProvider } from '../../query/state/QueryStateContext';
import { useValueFilters } from './useValueFilters';

test('a filter that runs at once keeps the values of the parameters beside it', () => {
  const fake = createFakePlatform();
  setPlatform(fake);
  const { tablePath, schema } = ordersTab();
  rememberParameters(tablePath, { customer: '12' });
  const { result } = renderHook(
    () => {
      const tabs = useContext(TabsContext);
      const tab = getSelectedTab(tabs.state) ?? ordersTab();
      return { tabs, query: useContext(QueryStateContext), filters: useValueFilters({ ...tab, schema }) };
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
  const { params } = fake.sentOn('FETCH_DATA_REQUEST').at(-1)!;
  expect(Object.values(params!.ExpressionAttributeValues!)).toEqual([12, 'gift']);
});
