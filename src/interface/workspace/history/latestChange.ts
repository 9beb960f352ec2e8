import type { ItemHistoryEntry } from '../types';
import { isUndoable } from './useItemHistory';

/** The newest change that can be undone, with all that was written together with it. Undos are passed over. */
export function latestChange(entries: readonly ItemHistoryEntry[]): ItemHistoryEntry[] {
  const known = new Map(entries.map(entry => [entry.id, entry]));
  const isChange = (entry: ItemHistoryEntry) => isUndoable(entry) && !isUndo(entry, known);
  const newest = entries.find(isChange);
  if (!newest?.batchId) return newest ? [newest] : [];
  return entries.filter(entry => entry.batchId === newest.batchId && isChange(entry));
}

/** What is left of the undos that were made together last, as long as nothing else has been changed since. */
export function latestUndos(entries: readonly ItemHistoryEntry[]): ItemHistoryEntry[] {
  const known = new Map(entries.map(entry => [entry.id, entry]));
  const isOfRun = (entry: ItemHistoryEntry, index: number) =>
    entry.batchId !== undefined && entries[index + 1]?.batchId === entry.batchId && isUndo(entry, known);
  const newest = entries.find((entry, index) => !entry.undoOf || isOfRun(entry, index));
  if (!newest?.undoOf) return [];
  return entries.filter(entry => entry.batchId === newest.batchId && isUndoable(entry));
}

/** How many lasting changes are newer than what `latestChange` gives, and cannot be undone. */
export function countPassedOver(entries: readonly ItemHistoryEntry[]): number {
  const [latest] = latestChange(entries);
  const newer = latest ? entries.slice(0, entries.indexOf(latest)) : entries;
  return newer.filter(entry => !entry.undoOf && !entry.undoneBy && !isUndoable(entry)).length;
}

/** Whether all of these take back undos, so that changes are made again. */
export function areUndos(changes: readonly ItemHistoryEntry[], entries: readonly ItemHistoryEntry[]): boolean {
  const known = new Map(entries.map(entry => [entry.id, entry]));
  return changes.length > 0 && changes.every(change => isUndo(change, known));
}

/** An undo that was itself undone has brought a change back, which is a change again. */
function isUndo({ undoOf }: ItemHistoryEntry, known: ReadonlyMap<string, ItemHistoryEntry>): boolean {
  if (!undoOf) return false;
  const undone = known.get(undoOf);
  return !undone || !isUndo(undone, known);
}
