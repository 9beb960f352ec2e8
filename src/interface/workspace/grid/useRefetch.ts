import { useContext } from 'react';
import { type TabRecord, TabsContext } from '../../state/tabs';
import { refetchLastQuery } from '../query/run/refetchLastQuery';

/** Reads the tab's rows again. Filters that are still being typed wait for the user. */
export function useRefetch(tab: TabRecord): () => void {
  const { dispatch } = useContext(TabsContext.storeContext);
  return () => refetchLastQuery(tab, dispatch);
}
