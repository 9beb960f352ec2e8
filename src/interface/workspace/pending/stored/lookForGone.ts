import type { Item } from '../../../../shared/values';
import { findLoadedItems, type ItemsByKey, type TabRecord } from '../../../state/tabs';
import type { PendingServices } from '../PendingServices';
import { isWholeTable } from './doubtsOfPage';

/** Gives a function that tells whether one of the items has left the table since, as far as its tabs know. */
export function lookForGone(
  { tabs }: Pick<PendingServices, 'tabs'>,
  tablePath: string,
  items: readonly Item[],
): () => boolean {
  /** Rows are gone through only when they have changed. */
  const looks = new WeakMap<object, ReadonlySet<Item>>();
  const missingIn = (tab: TabRecord): ReadonlySet<Item> => {
    if (!tab.data) return new Set();
    const missing = looks.get(tab.data) ?? missingAmong(findLoadedItems(tab, items), items);
    looks.set(tab.data, missing);
    return missing;
  };
  const wholeTabs = () =>
    tabs.getState().tabs.filter(tab => tab.tablePath === tablePath && !tab.isDataLoading && isWholeTable(tab));
  // Somebody else may have added an item since the rows were read.
  const unseen = new Map(wholeTabs().map(tab => [tab.requestKey, missingIn(tab)]));
  return () => wholeTabs().some(tab => Array.from(missingIn(tab)).some(item => !unseen.get(tab.requestKey)?.has(item)));
}

function missingAmong(rows: ItemsByKey<Item>, items: readonly Item[]): ReadonlySet<Item> {
  return new Set(items.filter(item => !rows.get(item)));
}
