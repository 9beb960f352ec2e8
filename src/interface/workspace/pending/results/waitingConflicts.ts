import { attributeValuesEqual, type Item, ownMember } from '../../../../shared/values';
import type { ItemOperationsState } from '../../../state/operations';
import { ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { rowSourceOf } from '../../rowSource';
import { pendingImageOf } from '../pendingImageOf';
import { isOtherItem } from '../planning/isOtherItem';
import { LoadedValues } from '../planning/LoadedValues';
import { changedKeys } from '../queuedWrites';
import { isWholeTable } from './doubtsOfPage';
import type { Conflict } from './notifyConflicts';

/**
 * Those about which the user can still decide, with their changes as these wait now, and their items as the tab has shown
 * them since.
 */
export function waitingConflicts(
  conflicts: readonly Conflict[],
  { enqueued }: ItemOperationsState,
  tab?: TabRecord,
): Conflict[] {
  const waiting = new Map(enqueued.flatMap(write => (write.isLoading ? [] : [[write.id, write]])));
  const open = conflicts.flatMap(conflict => {
    const write = waiting.get(conflict.write.id);
    return write ? [{ ...conflict, write }] : [];
  });
  const rows = tab && rowsOf(tab, open);
  const table = { keyNames: keyAttributeNames(tab?.schema), values: new LoadedValues(tab?.data?.Items) };
  const isWhole = tab !== undefined && showsAllItems(tab);
  const tabKey = tab?.key ?? '';
  return open.flatMap((conflict): Conflict[] => {
    const { write, names, seen } = conflict;
    const [key] = changedKeys(write);
    const row = key && rows?.get(key);
    const known = new Map(conflict.rows);
    const isNewer = row !== undefined && row !== known.get(tabKey);
    // Rows from before may never have had it.
    const isGone = isWhole && !row && (known.get(tabKey) !== undefined || !known.has(tabKey));
    const stored = isNewer ? row : isGone ? undefined : conflict.stored;
    if (row || isWhole) known.set(tabKey, row);
    if (!stored) return [{ ...conflict, stored, rows: known }];
    const isOther = conflict.isOther || (isNewer && seen !== undefined && isOtherItem(table, seen, row));
    // An item may also be again as the user saw it.
    const agreeing = [pendingImageOf(write, stored), ...(isNewer && !isOther ? [seen ?? {}] : [])];
    const isSettled = (name: string) =>
      agreeing.some(item => attributeValuesEqual(ownMember(item, name), ownMember(stored, name)));
    return names.every(isSettled) ? [] : [{ ...conflict, stored, isOther, isLost: false, rows: known }];
  });
}

export function showsAllItems(tab: TabRecord): boolean {
  return rowSourceOf(tab).complete && isWholeTable(tab);
}

/** The loaded rows of the items, unless an item that is known has only a part there. */
export function rowsOf(tab: TabRecord, conflicts: readonly Pick<Conflict, 'write' | 'stored'>[]): ItemsByKey<Item> {
  const keyNames = keyAttributeNames(tab.schema);
  const { editable, complete } = rowSourceOf(tab);
  // Others may be of another table.
  const meant = conflicts.filter(({ stored }) => editable && (complete || !stored));
  const isMeant = new ItemsByKey(
    keyNames,
    meant.flatMap(({ write }) => changedKeys(write).map(key => [key, true] as const)),
  );
  const rows = Array.from(tab.data?.Items ?? []).filter(row => isMeant.get(row));
  return new ItemsByKey(
    keyNames,
    rows.map(row => [row, row]),
  );
}
