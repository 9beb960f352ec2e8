import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { type Item, keyFingerprint, keyOfItem } from '../../../../shared/values';
import { findLoadedItems, keyAttributeNames, type StoredRecord, type TabRecord } from '../../../state/tabs';
import { tableIndexes } from '../../query/request/tableIndexes';
import { asksForAllItems, rowSourceOf, rowsIdentity } from '../../rowSource';
import { diffAttributes } from '../../updates/diffAttributes';
import { rememberWhole } from '../../wholeItems';
import type { PendingServices } from '../PendingServices';
import { withAttributesOf } from '../planning/transferChanges';
import { writtenItemsOf } from './writtenItems';

interface WrittenRecord extends StoredRecord {
  /** The rows among which the user has added or edited the item. */
  madeAmong?: string | undefined;
}

/** Shows in every tab of a table what the answers to writes say of its items. */
export function showStored(services: Pick<PendingServices, 'tabs'>, results: readonly ItemOperationResult[]): void {
  const [first] = results;
  if (first) showRecords(services, first.tablePath, results.flatMap(recordsOf));
}

/** Puts items as they are known to be stored now into every tab that shows their table. */
export function showRecords(
  services: Pick<PendingServices, 'tabs'>,
  tablePath: string,
  stored: readonly WrittenRecord[],
): void {
  for (const tab of services.tabs.getState().tabs) {
    if (tab.tablePath === tablePath) showRecordsIn(services, tab, stored);
  }
}

export function showRecordsIn(
  { tabs }: Pick<PendingServices, 'tabs'>,
  tab: TabRecord,
  stored: readonly WrittenRecord[],
): void {
  if (!tab.schema || !rowSourceOf(tab).editable) return;
  const { tablePath, key: tabKey } = tab;
  const latest = latestOfEachItem(stored, keyAttributeNames(tab.schema));
  const loaded = rowSourceOf(tab).complete ? latest : loadedPartsOf(tab, latest);
  const isForAll = asksForAllItems(tab);
  const identity = rowsIdentity(tab);
  const records = loaded.map(({ madeAmong, formerKey, ...record }): StoredRecord => {
    const { key, before, item, isRestored } = record;
    if (isForAll || madeAmong === identity) return record;
    if (formerKey || isRestored) return { ...record, formerKey: formerKey ?? key };
    // Nobody has asked for it here, so it does not count as a new item.
    return { ...record, before: before ?? item };
  });
  tabs.dispatch({ type: 'SHOW_STORED_RECORDS', records, tablePath, tabKey });
}

/** What the table holds after the write, as far as the answer says it. */
function recordsOf(write: ItemOperationResult): WrittenRecord[] {
  const { error, storedItem, result, undoOf, operationType, madeAmong, keyChange } = write;
  if (error) {
    const before = storedItem ?? result?.Attributes;
    return before ? [{ key: before, before, item: before }] : [];
  }
  // An undone edit gives no row to an item that a filter has left out.
  const isRestored = undoOf !== undefined && operationType !== 'UPDATE';
  // An item that is deleted and comes again counts as a new one.
  return writtenItemsOf(write).map(({ key, before, after }, index) => ({
    key,
    before: after && before,
    item: after,
    isRestored,
    madeAmong,
    // A changed key puts the moved item first.
    formerKey: index === 0 ? keyChange?.oldKey : undefined,
  }));
}

/** Several changes of one item may have been answered together. */
function latestOfEachItem(records: readonly WrittenRecord[], keyNames: readonly string[]): WrittenRecord[] {
  const latest = new Map<string, WrittenRecord>();
  for (const record of records) {
    const key = keyFingerprint(keyOfItem(record.key, keyNames));
    const earlier = latest.get(key);
    latest.set(key, earlier ? { ...record, before: earlier.before } : record);
  }
  return [...latest.values()];
}

/** Rows that hold only some attributes, or parts of them, get no others than those that were written. */
function loadedPartsOf(tab: TabRecord, records: readonly WrittenRecord[]): WrittenRecord[] {
  const loadedNames = loadedNamesOf(tab);
  const { partialAttributes } = rowSourceOf(tab);
  const rows = findLoadedItems(
    tab,
    records.map(({ key }) => key),
  );
  return records.map(record => {
    const { key, before, item, isRestored } = record;
    if (!item) return record;
    const written = before && !isRestored ? diffAttributes(before, item).map(({ attribute }) => attribute) : [];
    const names = new Set([...loadedNames, ...written]);
    const part: Item = Object.fromEntries(Object.entries(item).filter(([name]) => names.has(name)));
    const unchanged = partialAttributes.filter(name => !written.includes(name));
    const row = withAttributesOf(rows.get(key) ?? part, part, unchanged);
    if (unchanged.length === 0 && Object.keys(item).every(name => Object.hasOwn(row, name))) rememberWhole(row);
    return { ...record, item: row };
  });
}

/** What the rows of the tab may have, also when there are none yet. */
function loadedNamesOf(tab: TabRecord): string[] {
  const { indexName, attributes } = rowSourceOf(tab);
  const index = tableIndexes(tab).find(({ IndexName }) => IndexName === indexName);
  return [...(tab.attributesList ?? []), ...(attributes ?? index?.attributes ?? [])];
}
