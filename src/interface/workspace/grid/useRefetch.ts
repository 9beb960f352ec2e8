import { useContext } from 'react';
import { type TabRecord, TabsContext } from '../../state/tabs';
import { executeQuery } from '../query/run/executeQuery';
import { QueryStateContext } from '../query/state/QueryStateContext';

/** Runs the tab's query again as it stands in the filter bar, with the values that were entered last. */
export function useRefetch(tab: TabRecord): () => void {
  const { dispatch } = useContext(TabsContext.storeContext);
  const query = useContext(QueryStateContext.storeContext);
  return () =>
    executeQuery(tab, query.getState(), tab.filteringType ?? 'SIMPLE', dispatch, {
      recordHistory: false,
      parameters: 'remembered',
    });
}
