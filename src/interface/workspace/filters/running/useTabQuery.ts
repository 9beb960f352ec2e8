/*
 * Sends the indexes of the tab's table to the query store, then loads a saved query once the
 * schema is there. The indexes go in a layout effect, which runs before the passive effect that
 * loads.
 */
import { useContext, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { type FilteringType, type TabRecord, TabsContext } from '../../../state/tabs';
import { tableIndexes } from '../../query/request/tableIndexes';
import { replaceQuery } from '../../query/run/typedQueries';
import { savedQueryState } from '../../query/saved/savedQueryState';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import type { QueryState } from '../../types';

/** Keeps the filters in step with the tab's table, and loads and starts the saved query that the tab opens with. */
export function useTabQuery(tab: TabRecord, start: (state: QueryState, mode: FilteringType) => void): void {
  const { dispatch: dispatchTabs } = useContext(TabsContext.storeContext);
  const query = useContext(QueryStateContext.storeContext);
  const { key, tablePath, schema, initialFiltersValue } = tab;

  // As text, equal indexes compare equal, so a rebuilt but unchanged list does not dispatch again.
  const indexes = JSON.stringify(tableIndexes(tab));
  useLayoutEffect(() => {
    query.dispatch({ type: 'SET_INDEXES', indexes: JSON.parse(indexes), tablePath });
  }, [query, indexes, tablePath]);

  const handled = useRef<unknown>(undefined);
  const load = useEffectEvent(() => {
    // The ref remembers the value by identity, so the same saved query is not started twice if the
    // effect runs again before the tab has dropped it.
    if (!initialFiltersValue || !schema || handled.current === initialFiltersValue) return;
    handled.current = initialFiltersValue;
    const saved = savedQueryState(initialFiltersValue, tab);
    replaceQuery(query, { type: 'SET', state: saved });
    dispatchTabs({ type: 'SET_FILTERING_TYPE', filteringType: saved.filteringType });
    dispatchTabs({ type: 'CONSUME_INITIAL_FILTERS', tabKey: key });
    // Passed directly, because the state dispatched above has not been rendered yet.
    start(saved, saved.filteringType);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: they say when there is something to load
  useEffect(() => load(), [key, schema, initialFiltersValue]);
}
