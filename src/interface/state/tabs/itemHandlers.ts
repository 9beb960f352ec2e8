import { type Item, type LosslessValue, valuesEqual } from '../../../shared/values';
import type { ItemChanges } from './actions';
import { addAttributeNames, keyAttributeNames } from './attributeNames';
import { changeTab, replaceTab } from './changes';
import type { TabsHandlers } from './handlers';
import { getSelectedTab } from './selectors';
import type { TableSchema, TabRecord, TabsState } from './types';

type Items = readonly Item[];

/** Changes of the loaded items that the user has not saved yet, or that follow a save. */
export const itemHandlers = {
  PURGE_ALL_RECORDS: (state, { tablePath = getSelectedTab(state)?.tablePath }) =>
    state.tabs
      .filter(tab => tab.tablePath === tablePath && tab.data?.Items?.length)
      .reduce((purged, tab) => changeTab(purged, tab, { data: { ...tab.data, Items: [] } }), state),

  ADD_PHANTOM_RECORD: (state, { tablePath, item }) => changeItems(state, tablePath, items => [item, ...items], item),

  CHANGE_RECORD_BY_PK: (state, { tablePath, pk, sk, data }) =>
    changeItems(
      state,
      tablePath,
      (items, tab) => changeWhere(items, hasKey(tab.schema, pk, sk), item => mergeItem(item, data)),
      data.__sorvanta__overwrite,
    ),

  EDIT_RECORDS_BY_OPERATION_ID: (state, { tablePath, operationIds, updateData }) =>
    changeItems(state, tablePath, items =>
      changeWhere(items, belongsTo(operationIds), item =>
        isItem(item.__sorvanta__overwrite)
          ? mergeItem(updateData, item.__sorvanta__overwrite)
          : mergeItem(item, updateData),
      ),
    ),

  DELETE_RECORD_BY_OPERATION_ID: (state, { tablePath, operationId, phantomOnly }) => {
    const isMeant = belongsTo([operationId]);
    return changeItems(state, tablePath, items =>
      removeWhere(items, item => isMeant(item) && (!phantomOnly || Boolean(item.__sorvanta__phantom))),
    );
  },

  DELETE_RECORDS_BY_OPERATION_ID: (state, { tablePath, operationIds }) =>
    changeItems(state, tablePath, items => removeWhere(items, belongsTo(operationIds))),

  DISCARD_ALL_CHANGES: state =>
    changeItems(state, undefined, items =>
      changeWhere(
        removeWhere(items, item => Boolean(item.__sorvanta__phantom)),
        item => '__sorvanta__operationId' in item,
        ({ __sorvanta__deleted, __sorvanta__overwrite, __sorvanta__operationId, ...item }) => item,
      ),
    ),
} satisfies Partial<TabsHandlers>;

/** Changes the items of the tab that shows the table; `newest` may bring new columns. */
function changeItems(
  state: TabsState,
  tablePath: string | undefined,
  change: (items: Items, tab: TabRecord) => Items,
  newest?: LosslessValue,
): TabsState {
  const tab = findDataTab(state, tablePath);
  if (!tab?.data?.Items) return state;
  const loaded = Array.isArray(tab.data.Items) ? tab.data.Items : tab.data.Items.slice();
  const items = change(loaded, tab);
  if (items === loaded) return state;
  const attributesList = addAttributeNames(tab.attributesList ?? [], isItem(newest) ? [newest] : []);
  return replaceTab(state, { ...tab, data: { ...tab.data, Items: items }, attributesList });
}

function isItem(value: LosslessValue | undefined): value is Item {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** The selected tab when it shows the table, else the first that does. */
function findDataTab(state: TabsState, tablePath: string | undefined): TabRecord | undefined {
  const selected = getSelectedTab(state);
  if (tablePath === undefined || selected?.tablePath === tablePath) return selected;
  return state.tabs.find(tab => tab.tablePath === tablePath);
}

function changeWhere(items: Items, isMeant: (item: Item) => boolean, change: (item: Item) => Item): Items {
  let changed: Item[] | undefined;
  items.forEach((item, index) => {
    if (!isMeant(item)) return;
    changed ??= items.slice();
    changed[index] = change(item);
  });
  return changed ?? items;
}

function removeWhere(items: Items, isMeant: (item: Item) => boolean): Items {
  return items.some(isMeant) ? items.filter(item => !isMeant(item)) : items;
}

function belongsTo(operationIds: readonly string[]): (item: Item) => boolean {
  const ids = new Set<unknown>(operationIds);
  return item => ids.has(item.__sorvanta__operationId);
}

function hasKey(schema: TableSchema | undefined, pk: unknown, sk: unknown): (item: Item) => boolean {
  const [partitionKey, sortKey] = keyAttributeNames(schema);
  if (partitionKey === undefined) return () => false;
  return item => isSameKey(item[partitionKey], pk) && (sortKey === undefined || isSameKey(item[sortKey], sk));
}

/** Most keys are plain texts or numbers; a table of many thousand rows is compared at every edit. */
function isSameKey(a: unknown, b: unknown): boolean {
  return typeof a === typeof b && typeof a !== 'object' ? a === b && a !== undefined : valuesEqual(a, b);
}

/** Later values win; an undefined one removes its attribute. */
function mergeItem(item: ItemChanges, changes: ItemChanges): Item {
  const values = Object.entries({ ...item, ...changes });
  return Object.fromEntries(values.filter((entry): entry is [string, LosslessValue] => entry[1] !== undefined));
}
