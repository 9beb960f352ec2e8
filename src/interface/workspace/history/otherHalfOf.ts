import type { ItemHistoryEntry } from '../types';
import type { ItemHistoryState } from './itemHistoryReducer';

/** The id of the entry for a write, or for one part of a transaction. */
export function historyEntryId(writeId: string, index = 0): string {
  return index === 0 ? writeId : `${writeId}-${index}`;
}

/**
 * An item that gets another key leaves two entries: one item came, and one went. Finds the other one, unless it was taken
 * back already.
 */
export function otherHalfOf(entry: ItemHistoryEntry, { entries }: ItemHistoryState): ItemHistoryEntry | undefined {
  const other = halfBeside(entry, id => entries[entry.tablePath]?.find(each => each.id === id));
  return other?.undoneBy ? undefined : other;
}

/** The same, also when it was taken back. */
export function halfBeside(
  entry: ItemHistoryEntry,
  find: (id: string) => ItemHistoryEntry | undefined,
): ItemHistoryEntry | undefined {
  if (entry.operationType === 'UPDATE') return undefined;
  const [writeId = ''] = entry.id.split('-');
  const other = find(historyEntryId(writeId, entry.id === writeId ? 1 : 0));
  if (!other || other.batchId !== entry.batchId) return undefined;
  return isMove(entry, other) || isMove(other, entry) ? other : undefined;
}

function isMove(created: ItemHistoryEntry, deleted: ItemHistoryEntry): boolean {
  return created.operationType === 'PUT' && !created.before && deleted.operationType === 'DELETE';
}
