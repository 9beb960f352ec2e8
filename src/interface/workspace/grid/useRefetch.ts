import { useContext, useMemo } from 'react';
import { getSelectedTab, refetchLastQuery, requestTableDetails, type TabRecord, TabsContext } from '../../state/tabs';

interface Refetch {
  /** Reads the tab's rows again. Filters that are still being typed wait for the user. */
  refetch: () => void;
  /** Also asks what the table is: somebody may have deleted it and made it anew with another key. */
  refetchAll: () => void;
}

export function useRefetch({ key }: TabRecord): Refetch {
  const store = useContext(TabsContext.storeContext);
  return useMemo(() => {
    const readAgain = ({ isDescribed = false } = {}) => {
      const tab = getSelectedTab(store.getState(), key);
      if (!tab) return;
      refetchLastQuery(tab, store.dispatch);
      if (isDescribed && tab.schema) requestTableDetails(tab);
    };
    return { refetch: () => readAgain(), refetchAll: () => readAgain({ isDescribed: true }) };
  }, [store, key]);
}
