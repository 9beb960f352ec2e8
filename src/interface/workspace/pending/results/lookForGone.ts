import type { Item } from '../../../../shared/values';
import { ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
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
  const missingIn = ({ data, schema }: TabRecord): ReadonlySet<Item> => {
    if (!data) return new Set();
    const missing = looks.get(data) ?? missingAmong(data.Items ?? [], items, keyAttributeNames(schema));
    looks.set(data, missing);
    return missing;
  };
  const wholeTabs = () =>
    tabs.getState().tabs.filter(tab => tab.tablePath === tablePath && !tab.isDataLoading && isWholeTable(tab));
  // Somebody else may have added an item since the rows were read.
  const unseen = new Map(wholeTabs().map(tab => [tab.requestKey, missingIn(tab)]));
  return () => wholeTabs().some(tab => Array.from(missingIn(tab)).some(item => !unseen.get(tab.requestKey)?.has(item)));
}

function missingAmong(rows: Iterable<Item>, items: readonly Item[], keyNames: readonly string[]): ReadonlySet<Item> {
  const missing = new Set(items);
  const meant = new ItemsByKey(
    keyNames,
    items.map(item => [item, item]),
  );
  for (const row of rows) {
    if (missing.size === 0) break;
    const item = meant.get(row);
    if (item) missing.delete(item);
  }
  return missing;
}
