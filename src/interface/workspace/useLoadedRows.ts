import type { Item } from '../../shared/values';
import { getSelectedTab, type ItemList, ItemsByKey, type TabRecord, TabsContext, type TabsState } from '../state/tabs';
import { useStoreSelector } from '../utils/createReducerContext';

const NO_ROWS: ItemList = [];

/** The rows that the tab has now; those from when the dialog opened once it shows another table. */
export function useLoadedRows(tab: TabRecord): ItemList {
  return useStoreSelector(TabsContext, state => loadedRowsOf(tab, state));
}

/** These rows as they are now, where they are still loaded: others may have changed them since they were chosen. */
export function latestOf(rows: readonly Item[], loadedRows: ItemList, keyNames: readonly string[]): Item[] {
  const chosen = ItemsByKey.of(keyNames, rows);
  const latest = ItemsByKey.of(
    keyNames,
    Array.from(loadedRows).filter(row => chosen.get(row)),
  );
  return rows.map(row => latest.get(row) ?? row);
}

export function loadedRowsOf(tab: TabRecord, state: TabsState): ItemList {
  const current = getSelectedTab(state, tab.key);
  const { data } = current?.tablePath === tab.tablePath ? current : tab;
  return data?.Items ?? NO_ROWS;
}
