/*
 * Brings the loaded items of a tab in line with what a write has stored or deleted. Records are
 * matched to items by the key attributes of the table's schema. The lists addedItems and
 * removedItems are carried along with the data, so that later writes can build on them.
 */
import type { Item } from '../../../shared/values';
import type { StoredRecord } from './actions';
import { addAttributeNames, keyAttributeNames } from './attributeNames';
import { changeTab, replaceTab } from './changes';
import type { TabsHandlers } from './handlers';
import { ItemsByKey } from './itemKeys';
import { findDataTab, getSelectedTab } from './selectors';
import type { LoadedData } from './types';

/** Changes of the loaded items that follow a write. What still waits to be saved is not here. */
export const itemHandlers = {
  // Tabs without loaded items are skipped, so if none is left the reduce returns the state object
  // itself.
  PURGE_ALL_RECORDS: (state, { tablePath = getSelectedTab(state)?.tablePath }) =>
    state.tabs
      .filter(tab => tab.tablePath === tablePath && tab.data?.Items?.length)
      .reduce((purged, tab) => changeTab(purged, tab, { data: { ...tab.data, Items: [] } }), state),

  SHOW_STORED_RECORDS: (state, { records, ...place }) => {
    const tab = findDataTab(state, place);
    if (!tab?.data?.Items || records.length === 0) return state;
    const data = withStored(tab.data, keyAttributeNames(tab.schema), records);
    const items = records.flatMap(({ item }) => (item ? [item] : []));
    return replaceTab(state, { ...tab, data, attributesList: addAttributeNames(tab.attributesList ?? [], items) });
  },
} satisfies Partial<TabsHandlers>;

/**
 * Replaces stored items where they stand, moves deleted ones to removedItems and puts new ones on
 * top, the last record first: records for new items A and B turn [X] into [B, A, X].
 */
function withStored(data: LoadedData, keyNames: readonly string[], records: readonly StoredRecord[]): LoadedData {
  const stored = new ItemsByKey(
    keyNames,
    records.map(record => [record.key, record]),
  );
  const unlisted = new Set(records);
  const items: Item[] = [];
  const removedItems = [...(data.removedItems ?? [])];
  for (const item of data.Items ?? []) {
    const record = stored.get(item);
    if (!record) items.push(item);
    else if (record.item) items.push(record.item);
    else removedItems.push(item);
    if (record) unlisted.delete(record);
  }
  // Built after the loop, so that an item whose key changed is added only if its former one was
  // removed from this list, now or earlier.
  const removed = ItemsByKey.of(keyNames, removedItems);
  const added = Array.from(unlisted)
    .filter(({ before, isRestored }) => !before || isRestored)
    .flatMap(({ item, formerKey }) => (item && (!formerKey || removed.get(formerKey)) ? [item] : []))
    .toReversed();
  const addedBefore = (data.addedItems ?? []).filter(item => isStored(stored.get(item)));
  return { ...data, Items: [...added, ...items], addedItems: [...added, ...addedBefore], removedItems };
}

/**
 * No record means that this write did not touch the item, so it stays among the added ones.
 */
function isStored(record: StoredRecord | undefined): boolean {
  return !record || record.item !== undefined;
}
