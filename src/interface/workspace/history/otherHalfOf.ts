import type { ItemHistoryEntry } from '../types';
import type { ItemHistoryState } from './itemHistoryReducer';

/** The id of the entry for a write, or for one part of a transaction. */
export function historyEntryId(writeId: string, index = 0): string {
  return index === 0 ? writeId : `${writeId}-${index}`;
}

export function writeIdOf(entryId: string): string {
  return entryId.replace(/-\d+$/, '');
}

/** Of the change that an entry tells of, alone or with its other half. Those of a batch have ids that look alike. */
export function changeIdOf({ id, operationType }: Pick<ItemHistoryEntry, 'id' | 'operationType'>): string {
  return operationType === 'UPDATE' ? id : writeIdOf(id);
}

/**
 * An item that gets another key leaves two entries: one where it came, and one where it went. Another item may have stood
 * there before or after. Finds the other one, unless it was taken back already.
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
  if (entry.operationType === 'UPDATE' || entry.operationType === 'PARTIQL') return undefined;
  const writeId = writeIdOf(entry.id);
  const other = find(historyEntryId(writeId, entry.id === writeId ? 1 : 0));
  return other?.batchId === entry.batchId ? other : undefined;
}

/** The entries of an item that got another key: the place where it came stands first. */
export function inOrder(
  half: ItemHistoryEntry,
  other: ItemHistoryEntry,
): [came: ItemHistoryEntry, went: ItemHistoryEntry] {
  return half.id === writeIdOf(half.id) ? [half, other] : [other, half];
}
