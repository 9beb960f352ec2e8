import { useMemo } from 'react';
import type { Item } from '../../../shared/values';
import type { ItemList, TabRecord } from '../../state/tabs';
import { useSameList } from '../../utils/useSameList';
import { useShownRows } from '../../workspace';

const MAX_ITEMS = 1_000;
const NO_ITEMS: ItemList = [];

export interface ItemsToAnalyze {
  items: readonly Item[];
  /** There are more than are looked at. */
  isCut: boolean;
}

/** The first items that a tab has loaded, with the changes that wait to be saved but without new and deleted ones. */
export function useItemsOfTab(tab: TabRecord): ItemsToAnalyze {
  const { rows } = useShownRows(tab, tab.data?.Items ?? NO_ITEMS);
  const items = useMemo(() => {
    const items: Item[] = [];
    for (let index = 0; index < Math.min(rows.length, MAX_ITEMS); index++) {
      const row = rows.at(index)!;
      const state = rows.changeOf(row)?.state;
      if (state !== 'new' && state !== 'deleted') items.push(row);
    }
    return items;
  }, [rows]);
  // A long read goes on behind the first items, which are not analysed again with every page.
  return { items: useSameList(items), isCut: rows.length > MAX_ITEMS };
}
