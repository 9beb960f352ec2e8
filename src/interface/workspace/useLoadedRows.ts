import type { Item } from '../../shared/values';
import {
  findLoadedItems,
  getSelectedTab,
  type ItemList,
  type TabRecord,
  TabsContext,
  type TabsState,
} from '../state/tabs';
import { useStoreSelector } from '../utils/createReducerContext';
import { rowsIdentity } from './rowSource';

const NO_ROWS: ItemList = [];

/** The rows that the tab has now; those from when the dialog opened once it shows those of another search. */
export function useLoadedRows(tab: TabRecord): ItemList {
  return useStoreSelector(TabsContext, state => loadedRowsOf(tab, state));
}

/** These rows as they are now, where they are still loaded: others may have changed them since they were chosen. */
export function latestOf(rows: readonly Item[], Items: ItemList, schema: TabRecord['schema']): Item[] {
  const latest = findLoadedItems({ schema, data: { Items } }, rows);
  return rows.map(row => latest.get(row) ?? row);
}

export function loadedRowsOf(tab: TabRecord, state: TabsState): ItemList {
  const current = getSelectedTab(state, tab.key);
  const isSame = current?.tablePath === tab.tablePath && rowsIdentity(current) === rowsIdentity(tab);
  const { data } = isSame ? current : tab;
  return data?.Items ?? NO_ROWS;
}
