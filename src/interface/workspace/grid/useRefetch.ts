import { useCallback, useContext } from 'react';
import { getSelectedTab, refetchLastQuery, type TabRecord, TabsContext } from '../../state/tabs';

/** Reads the tab's rows again. Filters that are still being typed wait for the user. */
export function useRefetch({ key }: TabRecord): () => void {
  const store = useContext(TabsContext.storeContext);
  return useCallback(() => {
    const tab = getSelectedTab(store.getState(), key);
    if (tab) refetchLastQuery(tab, store.dispatch);
  }, [store, key]);
}
