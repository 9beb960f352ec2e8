import { randomId } from '../../utils/randomId';
import type { ItemHistoryEntry } from '../types';

/** How many changes of a table are remembered. */
const MAX_ENTRIES = 500;

export interface ItemHistoryState {
  /** By table path, the newest first. */
  entries: Readonly<Record<string, readonly ItemHistoryEntry[]>>;
}

/** The id and the time are filled in where they are missing. */
export type NewHistoryEntry = Omit<ItemHistoryEntry, 'id' | 'at'> & Partial<Pick<ItemHistoryEntry, 'id' | 'at'>>;

export type ItemHistoryAction =
  /** The last entry is the newest. */
  | { type: 'RECORD'; entries: readonly NewHistoryEntry[] }
  | { type: 'UNDO_FAILED'; tablePath: string; id: string; error: string }
  | { type: 'MARK_UNDONE'; tablePath: string; id: string; undoneBy: string }
  /** Any number of entries in one pass; each id comes with that of the write. */
  | { type: 'MARK_MANY_UNDONE'; tablePath: string; undoneBy: ReadonlyMap<string, string> }
  | { type: 'CLEAR'; tablePath: string };

export function itemHistoryReducer(state: ItemHistoryState, action: ItemHistoryAction): ItemHistoryState {
  switch (action.type) {
    case 'RECORD':
      return record(state, action.entries);
    case 'UNDO_FAILED':
      return changeEntries(state, action.tablePath, entry =>
        entry.id === action.id ? { ...entry, undoError: action.error } : entry,
      );
    case 'MARK_UNDONE':
      return markUndone(state, action.tablePath, new Map([[action.id, action.undoneBy]]));
    case 'MARK_MANY_UNDONE':
      return markUndone(state, action.tablePath, action.undoneBy);
    case 'CLEAR': {
      const { [action.tablePath]: cleared, ...entries } = state.entries;
      return cleared ? { entries } : state;
    }
    default:
      return state;
  }
}

function record(state: ItemHistoryState, entries: readonly NewHistoryEntry[]): ItemHistoryState {
  if (entries.length === 0) return state;
  const now = Date.now();
  const tables = new Map(Object.entries(state.entries));
  for (const tablePath of new Set(entries.map(entry => entry.tablePath))) {
    const added = entries.filter(entry => entry.tablePath === tablePath).toReversed();
    const all = [...added.map(entry => ({ id: randomId(2), at: now, ...entry })), ...(tables.get(tablePath) ?? [])];
    // Taking back a large batch must not push out what is still to be taken back.
    tables.set(tablePath, added.every(entry => entry.undoOf) ? all : withoutOldest(all));
  }
  return { entries: Object.fromEntries(tables) };
}

/** Cuts the list, but not inside a batch: half of it could no longer be undone. */
export function withoutOldest(entries: readonly ItemHistoryEntry[]): readonly ItemHistoryEntry[] {
  let end = MAX_ENTRIES;
  const batchId = entries[end - 1]?.batchId;
  while (batchId !== undefined && entries[end]?.batchId === batchId) end++;
  return entries.slice(0, end);
}

function markUndone(
  state: ItemHistoryState,
  tablePath: string,
  undoneBy: ReadonlyMap<string, string>,
): ItemHistoryState {
  return changeEntries(state, tablePath, entry => {
    const writeId = undoneBy.get(entry.id);
    if (writeId === undefined) return entry;
    const { undoError: _solved, ...undone } = entry;
    return { ...undone, undoneBy: writeId };
  });
}

function changeEntries(
  state: ItemHistoryState,
  tablePath: string,
  change: (entry: ItemHistoryEntry) => ItemHistoryEntry,
): ItemHistoryState {
  const entries = state.entries[tablePath] ?? [];
  const changed = entries.map(change);
  const isSame = changed.every((entry, index) => entry === entries[index]);
  return isSame ? state : { entries: { ...state.entries, [tablePath]: changed } };
}
