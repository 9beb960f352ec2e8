import { getSelectedTab, type ItemList, type TabRecord, TabsContext, type TabsState } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';

const NO_ROWS: ItemList = [];

/** The rows that the tab has now; those from when the dialog opened once it shows another table. */
export function useLoadedRows(tab: TabRecord): ItemList {
  return useStoreSelector(TabsContext, state => loadedRowsOf(tab, state));
}

export function loadedRowsOf(tab: TabRecord, state: TabsState): ItemList {
  const current = getSelectedTab(state, tab.key);
  const { data } = current?.tablePath === tab.tablePath ? current : tab;
  return data?.Items ?? NO_ROWS;
}
