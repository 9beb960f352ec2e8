import type { Item, LosslessValue } from '../../../shared/values';
import type { ItemChanges, ItemPlace, StoredRecord } from './actions';
import { addAttributeNames, keyAttributeNames } from './attributeNames';
import { changeTab, replaceTab } from './changes';
import type { TabsHandlers } from './handlers';
import { hasKey, ItemsByKey } from './itemKeys';
import { findDataTab, getSelectedTab } from './selectors';
import type { TabRecord, TabsState } from './types';

type Items = readonly Item[];

/** Changes of the loaded items that the user has not saved yet, or that follow a save. */
export const itemHandlers = {
  PURGE_ALL_RECORDS: (state, { tablePath = getSelectedTab(state)?.tablePath }) =>
    state.tabs
      .filter(tab => tab.tablePath === tablePath && tab.data?.Items?.length)
      .reduce((purged, tab) => changeTab(purged, tab, { data: { ...tab.data, Items: [] } }), state),

  ADD_PHANTOM_RECORD: (state, { item, ...place }) => addItems(state, place, [item]),

  ADD_PHANTOM_RECORDS: (state, { added, ...place }) => addItems(state, place, added),

  CHANGE_RECORD_BY_PK: (state, action) => {
    const { pk, sk, data } = action;
    return changeItems(
      state,
      action,
      (items, tab) => changeWhere(items, hasKey(tab.schema, pk, sk), item => mergeItem(item, data)),
      newestOf(data),
    );
  },

  CHANGE_RECORDS_BY_PK: (state, action) => {
    const { records } = action;
    return changeItems(
      state,
      action,
      (items, tab) => {
        const changes = new ItemsByKey(
          keyAttributeNames(tab.schema),
          records.map(({ key, data }) => [key, data]),
        );
        return changeEach(items, item => {
          const data = changes.get(item);
          return data ? mergeItem(item, data) : item;
        });
      },
      records.flatMap(({ data }) => newestOf(data)),
    );
  },

  EDIT_RECORDS_BY_OPERATION_ID: (state, action) => {
    const { operationIds, updateData } = action;
    return changeItems(state, action, items =>
      changeWhere(items, belongsTo(operationIds), item =>
        isItem(item.__sorvanta__overwrite)
          ? mergeItem(updateData, item.__sorvanta__overwrite)
          : mergeItem(item, updateData),
      ),
    );
  },

  DELETE_RECORD_BY_OPERATION_ID: (state, { operationId, ...action }) =>
    removeOperations(state, { ...action, operationIds: [operationId] }),

  DELETE_RECORDS_BY_OPERATION_ID: (state, action) => removeOperations(state, action),

  SHOW_STORED_RECORDS: (state, { records, ...place }) =>
    changeItems(
      state,
      place,
      (items, tab) => withStored(items, keyAttributeNames(tab.schema), records),
      records.map(({ item }) => item),
    ),

  DELETE_REPEATED_RECORDS: (state, { keys, ...place }) =>
    changeItems(state, place, (items, tab) => {
      const keyNames = keyAttributeNames(tab.schema);
      const wanted = new ItemsByKey(
        keyNames,
        keys.map(key => [key, true]),
      );
      const found = items.filter(item => !item.__sorvanta__phantom && wanted.get(item));
      const first = new ItemsByKey(
        keyNames,
        found.toReversed().map(item => [item, item]),
      );
      const repeated = new Set(found.filter(item => first.get(item) !== item));
      return removeWhere(items, item => repeated.has(item));
    }),

  DISCARD_ALL_CHANGES: (state, { tabKey }) => {
    const tablePath = getSelectedTab(state)?.tablePath;
    return state.tabs
      .filter(tab => (tabKey === undefined ? tab.tablePath === tablePath : tab.key === tabKey))
      .reduce((changed, { key }) => changeItems(changed, { tabKey: key }, withoutChanges), state);
  },
} satisfies Partial<TabsHandlers>;

function addItems(state: TabsState, place: ItemPlace, added: Items): TabsState {
  return changeItems(state, place, items => [...added.toReversed(), ...items], added);
}

/** Items that have no row yet come to stand first. */
function withStored(items: Items, keyNames: readonly string[], records: readonly StoredRecord[]): Items {
  const stored = new ItemsByKey(
    keyNames,
    records.map(record => [record.key, record]),
  );
  const unlisted = new Set(records);
  const rows = items.flatMap(row => {
    const record = row.__sorvanta__phantom ? undefined : stored.get(row);
    if (!record) return [row];
    unlisted.delete(record);
    return record.item ? [record.item] : [];
  });
  const added = Array.from(unlisted).flatMap(({ item }) => (item ? [item] : []));
  return [...added.toReversed(), ...rows];
}

function withoutChanges(items: Items): Items {
  return changeWhere(
    removeWhere(items, item => Boolean(item.__sorvanta__phantom)),
    item => '__sorvanta__operationId' in item,
    ({ __sorvanta__deleted, __sorvanta__overwrite, __sorvanta__operationId, ...item }) => item,
  );
}

function removeOperations(
  state: TabsState,
  action: ItemPlace & { operationIds: readonly string[]; phantomOnly?: boolean | undefined },
): TabsState {
  const { operationIds, phantomOnly } = action;
  const isMeant = belongsTo(operationIds);
  return changeItems(state, action, items =>
    removeWhere(items, item => isMeant(item) && (!phantomOnly || Boolean(item.__sorvanta__phantom))),
  );
}

/** Changes the items of one tab; the newest ones may bring new columns. */
function changeItems(
  state: TabsState,
  place: ItemPlace,
  change: (items: Items, tab: TabRecord) => Items,
  newest: readonly (LosslessValue | undefined)[] = [],
): TabsState {
  const tab = findDataTab(state, place);
  if (!tab?.data?.Items) return state;
  const loaded = Array.isArray(tab.data.Items) ? tab.data.Items : tab.data.Items.slice();
  const items = change(loaded, tab);
  if (items === loaded) return state;
  const attributesList = addAttributeNames(tab.attributesList ?? [], newest.filter(isItem));
  return replaceTab(state, { ...tab, data: { ...tab.data, Items: items }, attributesList });
}

/** What changes of an item show at once, and the image that waits for a save. */
function newestOf(changes: ItemChanges): (LosslessValue | undefined)[] {
  return [mergeItem({}, changes), changes.__sorvanta__overwrite];
}

function isItem(value: LosslessValue | undefined): value is Item {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

function changeWhere(items: Items, isMeant: (item: Item) => boolean, change: (item: Item) => Item): Items {
  return changeEach(items, item => (isMeant(item) ? change(item) : item));
}

function changeEach(items: Items, change: (item: Item) => Item): Items {
  let changedItems: Item[] | undefined;
  items.forEach((item, index) => {
    const changed = change(item);
    if (changed === item) return;
    changedItems ??= items.slice();
    changedItems[index] = changed;
  });
  return changedItems ?? items;
}

function removeWhere(items: Items, isMeant: (item: Item) => boolean): Items {
  return items.some(isMeant) ? items.filter(item => !isMeant(item)) : items;
}

function belongsTo(operationIds: readonly string[]): (item: Item) => boolean {
  const ids = new Set<unknown>(operationIds);
  return item => ids.has(item.__sorvanta__operationId);
}

/** Later values win; an undefined one removes its attribute. */
function mergeItem(item: ItemChanges, changes: ItemChanges): Item {
  const values = Object.entries({ ...item, ...changes });
  return Object.fromEntries(values.filter((entry): entry is [string, LosslessValue] => entry[1] !== undefined));
}
