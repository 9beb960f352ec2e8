import { attributeValuesEqual, type Item, ownMember } from '../../../../shared/values';
import type { ItemOperationsState } from '../../../state/operations';
import { ItemsByKey, keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { rowSourceOf } from '../../rowSource';
import { pendingImageOf } from '../pendingImageOf';
import { changedKeys } from '../queuedWrites';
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
  const rows = tab && rowsOf(tab, conflicts);
  return conflicts.flatMap(conflict => {
    const write = waiting.get(conflict.write.id);
    if (!write) return [];
    const { names, seen } = conflict;
    const row = rows?.get(changedKeys(conflict.write)[0]!);
    const isNewer = row !== undefined && !conflict.rows?.includes(row);
    const stored = isNewer ? row : conflict.stored;
    if (!stored) return [{ ...conflict, write }];
    // An item may also be again as the user saw it.
    const agreeing = [pendingImageOf(write, stored), ...(isNewer ? [seen ?? {}] : [])];
    const isSettled = (name: string) =>
      agreeing.some(item => attributeValuesEqual(ownMember(item, name), ownMember(stored, name)));
    return names.every(isSettled) ? [] : [{ ...conflict, write, stored, isLost: false }];
  });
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
