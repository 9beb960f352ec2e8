import type { ItemHistoryEntry } from '../types';

/** Of those, the newest first, whose undo was itself taken back. */
export function broughtBackIds(entries: readonly ItemHistoryEntry[]): ReadonlySet<string> {
  const undone = new Set<string>();
  const broughtBack = new Set<string>();
  for (const { id, undoneBy } of entries) {
    // An undo is newer than what it takes back.
    if (undoneBy !== undefined) (undone.has(undoneBy) ? broughtBack : undone).add(id);
  }
  return broughtBack;
}
