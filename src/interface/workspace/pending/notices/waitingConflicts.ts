import { attributeValuesEqual, type Item, ownMember } from '../../../../shared/values';
import type { ItemOperationsState } from '../../../state/operations';
import { findLoadedItems, type ItemsByKey, type TabRecord } from '../../../state/tabs';
import { rowSourceOf } from '../../rowSource';
import { pendingImageOf } from '../pendingImageOf';
import { isOtherItem } from '../planning/isOtherItem';
import { changedKeys } from '../queuedWrites';
import { isWholeTable } from '../stored/doubtsOfPage';
import type { Conflict } from './notifyConflicts';

/**
 * Those about which the user can still decide, with their changes as these wait now, and their items as the tab has shown
 * them since.
 */
export function waitingConflicts(
  conflicts: readonly Conflict[],
  operations: ItemOperationsState,
  tab?: TabRecord,
): Conflict[] {
  const open = stillWaiting(conflicts, operations);
  const rows = tab && rowsOf(tab, open);
  const isWhole = tab !== undefined && showsAllItems(tab);
  const hasWholeRows = tab !== undefined && rowSourceOf(tab).complete;
  const tabKey = tab?.key ?? '';
  return open.flatMap((conflict): Conflict[] => {
    const { write, names, seen = {} } = conflict;
    const [key = {}] = changedKeys(write);
    const row = rows?.get(key);
    const known = new Map(conflict.rows);
    const isNewer = row !== undefined && row !== known.get(tabKey);
    // Rows from before may never have had it.
    const isGone = isWhole && !row && (known.get(tabKey) !== undefined || !known.has(tabKey));
    // What is not loaded counts as unchanged.
    const newer = row && !hasWholeRows ? { ...seen, ...row } : row;
    const stored = isNewer ? newer : isGone ? undefined : conflict.stored;
    if (row || isWhole) known.set(tabKey, row);
    if (!stored) return [{ ...conflict, stored, rows: known }];
    // Only a newer row tells something else of that.
    const table = { keyNames: Object.keys(key), rows: tab?.data?.Items };
    const isOther = (isNewer ? undefined : conflict.isOther) ?? isOtherItem(table, seen, stored);
    // An item may also be again as the user saw it.
    const agreeing = [pendingImageOf(write, stored), ...(isNewer && !isOther ? [seen] : [])];
    const isSettled = (name: string) =>
      agreeing.some(item => attributeValuesEqual(ownMember(item, name), ownMember(stored, name)));
    const differing = names.filter(name => !isSettled(name));
    return differing.length === 0
      ? []
      : [{ ...conflict, names: differing, stored, isOther, isLost: false, rows: known }];
  });
}

/** Those whose changes have been neither sent again nor discarded, with these as they are now. */
export function stillWaiting(conflicts: readonly Conflict[], { enqueued }: ItemOperationsState): Conflict[] {
  const waiting = new Map(enqueued.flatMap(write => (write.isLoading ? [] : [[write.id, write]])));
  return conflicts.flatMap(conflict => {
    const write = waiting.get(conflict.write.id);
    return write ? [{ ...conflict, write }] : [];
  });
}

/** With their rows as the tabs of the table show them now: only other rows tell something new of the items. */
export function withShownRows(conflicts: readonly Conflict[], tabs: readonly TabRecord[]): Conflict[] {
  const loaded = tabs.map(tab => ({ tab, rows: rowsOf(tab, conflicts) }));
  return conflicts.map(conflict => {
    const [key = {}] = changedKeys(conflict.write);
    const known = loaded.filter(({ tab, rows }) => rows.get(key) || showsAllItems(tab));
    return { ...conflict, rows: new Map(known.map(({ tab, rows }) => [tab.key, rows.get(key)])) };
  });
}

function showsAllItems(tab: TabRecord): boolean {
  return rowSourceOf(tab).complete && isWholeTable(tab);
}

/** The loaded rows of the items, unless an item that is known has only a part there. */
function rowsOf(tab: TabRecord, conflicts: readonly Pick<Conflict, 'write' | 'stored'>[]): ItemsByKey<Item> {
  const { editable, complete } = rowSourceOf(tab);
  // Others may be of another table.
  const meant = conflicts.filter(({ stored }) => editable && (complete || !stored));
  return findLoadedItems(
    tab,
    meant.flatMap(({ write }) => changedKeys(write)),
  );
}
