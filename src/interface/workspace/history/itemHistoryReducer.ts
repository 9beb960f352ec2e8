import { keyFingerprint } from '../../../shared/values';
import { randomId } from '../../utils/randomId';
import type { ItemHistoryEntry } from '../types';
import { diffAttributes } from '../updates/diffAttributes';
import { addDropped, type DroppedChanges } from './droppedChanges';
import { changeIdOf, writeIdOf } from './otherHalfOf';

/** How many changes of a table are remembered. */
const MAX_ENTRIES = 500;

export interface ItemHistoryState {
  /** By table path, the newest first. */
  entries: Readonly<Record<string, readonly ItemHistoryEntry[]>>;
  /** By table path. */
  dropped: Readonly<Record<string, DroppedChanges>>;
  /** All writes up to this number were recorded: what is not here any more was cleared or dropped. */
  knownUpTo: number;
}

/** The id and the time are filled in where they are missing. */
export type NewHistoryEntry = Omit<ItemHistoryEntry, 'id' | 'at'> & Partial<Pick<ItemHistoryEntry, 'id' | 'at'>>;

export type ItemHistoryAction =
  /**
   * The last entry is the newest. Updates that changed nothing are left out, and so are those with the id of a known
   * one. Entries that they took back come with the ids of the writes.
   */
  | { type: 'RECORD'; entries: readonly NewHistoryEntry[]; undoneBy?: ReadonlyMap<string, string> }
  | {
      type: 'UNDO_FAILED';
      tablePath: string;
      id: string;
      error: string | undefined;
      isItemGone?: boolean;
      isKeyTaken?: boolean;
    }
  | { type: 'MARK_UNDONE'; tablePath: string; id: string; undoneBy: string }
  | { type: 'CLEAR'; tablePath: string }
  | { type: 'KNOW'; upTo: number };

export function itemHistoryReducer(state: ItemHistoryState, action: ItemHistoryAction): ItemHistoryState {
  switch (action.type) {
    case 'RECORD':
      return record(state, action.entries, action.undoneBy);
    case 'UNDO_FAILED': {
      const { tablePath, id, error: undoError, isItemGone, isKeyTaken } = action;
      return changeEntries(state, tablePath, entry =>
        entry.id === id ? { ...entry, undoError, isItemGone, isKeyTaken } : entry,
      );
    }
    case 'MARK_UNDONE':
      return changeEntries(state, action.tablePath, entry =>
        markUndone(entry, entry.id === action.id ? action.undoneBy : undefined),
      );
    case 'CLEAR': {
      const { [action.tablePath]: cleared, ...entries } = state.entries;
      const { [action.tablePath]: forgotten, ...dropped } = state.dropped;
      return cleared || forgotten ? { ...state, entries, dropped } : state;
    }
    case 'KNOW':
      return action.upTo > state.knownUpTo ? { ...state, knownUpTo: action.upTo } : state;
    default:
      return state;
  }
}

/** Whether the item was already as an update leaves it. */
export function changesNothing({ operationType, before, after, undoOf }: NewHistoryEntry): boolean {
  if (operationType !== 'UPDATE' || undoOf || !before || !after) return false;
  return diffAttributes(before, after).length === 0;
}

function record(
  state: ItemHistoryState,
  entries: readonly NewHistoryEntry[],
  undoneBy: ReadonlyMap<string, string> = new Map(),
): ItemHistoryState {
  if (entries.length === 0) return state;
  const now = Date.now();
  const tables = new Map(Object.entries(state.entries));
  const dropped = new Map(Object.entries(state.dropped));
  for (const tablePath of new Set(entries.map(entry => entry.tablePath))) {
    const former = tables.get(tablePath) ?? [];
    const known = new Set(former.map(({ id }) => id));
    const added = entries
      .filter(entry => entry.tablePath === tablePath && (entry.id === undefined || !known.has(entry.id)))
      .filter(entry => !changesNothing(entry))
      .toReversed();
    const all = [...added.map(entry => ({ id: randomId(2), at: now, ...entry })), ...withoutOldErrors(former, added)];
    // Taking back a large batch must not push out what is still to be taken back.
    const kept = added.every(entry => entry.undoOf) ? all : withoutOldest(all);
    tables.set(
      tablePath,
      kept.map(entry => markUndone(entry, undoneBy.get(entry.id))),
    );
    if (kept.length < all.length) dropped.set(tablePath, addDropped(dropped.get(tablePath) ?? {}, all, kept));
  }
  return { ...state, entries: Object.fromEntries(tables), dropped: Object.fromEntries(dropped) };
}

/** What is already undone goes first, then the undos: what is still to be taken back by force must not go for them. */
function withoutOldest(entries: readonly ItemHistoryEntry[]): readonly ItemHistoryEntry[] {
  const excess = entries.length - MAX_ENTRIES;
  if (excess <= 0) return entries;
  const undone = entries.filter(entry => dispensability(entry) === 2);
  const undos = entries.filter(entry => dispensability(entry) === 1);
  const dispensable = new Set([...undos, ...undone].slice(-excess));
  return cutBetweenBatches(entries.filter(entry => !dispensable.has(entry)));
}

/** The higher, the sooner an entry gives way to others that are older. */
export function dispensability({ operationType, undoneBy, undoOf }: ItemHistoryEntry): number {
  // Without the others, nobody would know where an item has been since, and which one had its key.
  if (operationType !== 'UPDATE') return 0;
  if (undoneBy) return 2;
  return undoOf ? 1 : 0;
}

/** Half of a batch, or of an item's change of keys, could no longer be undone. */
function cutBetweenBatches(entries: readonly ItemHistoryEntry[]): readonly ItemHistoryEntry[] {
  const batchOf = ({ id, batchId = writeIdOf(id) }: ItemHistoryEntry) => batchId;
  const kept = new Set(entries.slice(0, MAX_ENTRIES).map(batchOf));
  // Other changes may have come between those of a batch.
  return entries.slice(0, entries.findLastIndex(entry => kept.has(batchOf(entry))) + 1);
}

/** Leaves the entry as it is when no write has taken it back. */
function markUndone(entry: ItemHistoryEntry, undoneBy: string | undefined): ItemHistoryEntry {
  if (undoneBy === undefined) return entry;
  const { undoError: _solved, ...undone } = entry;
  return { ...undone, undoneBy };
}

/** What stood in the way of an undo may be over once its item was written again. The next one finds out. */
function withoutOldErrors(
  former: readonly ItemHistoryEntry[],
  added: readonly NewHistoryEntry[],
): readonly ItemHistoryEntry[] {
  // Nearly always; a large save records its writes piece by piece.
  if (former.every(({ undoError }) => undoError === undefined)) return former;
  const written = new Set(added.map(({ key }) => keyFingerprint(key)));
  // What stood in the way of a changed key may be told at the other of its two entries.
  const concerned = new Set(former.flatMap(entry => (written.has(keyFingerprint(entry.key)) ? changeIdOf(entry) : [])));
  const isOutdated = (entry: ItemHistoryEntry) => entry.undoError !== undefined && concerned.has(changeIdOf(entry));
  return former.map(entry => (isOutdated(entry) ? withoutUndoError(entry) : entry));
}

function withoutUndoError({
  undoError: _error,
  isItemGone: _gone,
  isKeyTaken: _taken,
  ...entry
}: ItemHistoryEntry): ItemHistoryEntry {
  return entry;
}

function changeEntries(
  state: ItemHistoryState,
  tablePath: string,
  change: (entry: ItemHistoryEntry) => ItemHistoryEntry,
): ItemHistoryState {
  const entries = state.entries[tablePath] ?? [];
  const changed = entries.map(change);
  const isSame = changed.every((entry, index) => entry === entries[index]);
  return isSame ? state : { ...state, entries: { ...state.entries, [tablePath]: changed } };
}
