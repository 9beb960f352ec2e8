import { useContext, useSyncExternalStore } from 'react';
import type { ItemHistoryEntry } from '../types';
import type { DroppedChanges } from './droppedChanges';
import { ItemHistoryContext } from './ItemHistoryContext';
import type { ItemHistoryState, NewHistoryEntry } from './itemHistoryReducer';
import { halfBeside, writeIdOf } from './otherHalfOf';

const NO_ENTRIES: readonly ItemHistoryEntry[] = [];
const NONE_DROPPED: DroppedChanges = {};

/** The changes of a table's items, the newest first, and how to add to them. */
export function useItemHistory(tablePath?: string) {
  const { getState, subscribe, dispatch } = useContext(ItemHistoryContext);
  const state = useSyncExternalStore(subscribe, getState);
  const entries = (tablePath !== undefined && state.entries[tablePath]) || NO_ENTRIES;
  return {
    state,
    entries,
    dropped: (tablePath !== undefined && state.dropped[tablePath]) || NONE_DROPPED,
    dispatch,
    record: (added: readonly NewHistoryEntry[]) => dispatch({ type: 'RECORD', entries: added }),
    clear: () => {
      if (tablePath !== undefined) dispatch({ type: 'CLEAR', tablePath });
    },
  };
}

/** An item that got another key has two entries, which are undone together. */
export function countChanges(entries: readonly ItemHistoryEntry[]): number {
  const known = new Map(entries.map(entry => [entry.id, entry]));
  const isSecondHalf = (entry: ItemHistoryEntry) =>
    entry.id !== writeIdOf(entry.id) && halfBeside(entry, id => known.get(id)) !== undefined;
  return entries.filter(entry => !isSecondHalf(entry)).length;
}

export function isUndoable({ note, undoneBy, operationType }: ItemHistoryEntry): boolean {
  return !note && !undoneBy && operationType !== 'PARTIQL';
}

/** Changes of one table, which may have been undone since they were made. */
export function withoutUndone(
  changes: readonly ItemHistoryEntry[],
  { entries }: ItemHistoryState,
): readonly ItemHistoryEntry[] {
  const known = entries[changes[0]?.tablePath ?? ''] ?? [];
  const undone = new Set(known.flatMap(({ id, undoneBy }) => (undoneBy ? id : [])));
  return changes.filter(({ id }) => !undone.has(id));
}

/** Whether any of these changes is left to be undone: the history may have been cleared. */
export function hasUndoable({ entries }: ItemHistoryState, isMeant: (entry: ItemHistoryEntry) => boolean): boolean {
  return Object.values(entries).some(ofTable => ofTable.some(entry => isMeant(entry) && isUndoable(entry)));
}
