import type { ItemHistoryEntry } from '../types';

/**
 * How many changes of a table are no longer kept: by batch where others of the batch are left and these were not undone,
 * under "" otherwise.
 */
export type DroppedChanges = Readonly<Record<string, number>>;

/** Adds the changes that were left out. */
export function addDropped(
  dropped: DroppedChanges,
  all: readonly ItemHistoryEntry[],
  kept: readonly ItemHistoryEntry[],
): DroppedChanges {
  if (kept.length === all.length) return dropped;
  const isKept = new Set(kept);
  const batches = new Set(kept.map(({ batchId }) => batchId));
  const counts = new Map<string, number>();
  const add = (batchId: string, count: number) => {
    const name = batches.has(batchId) ? batchId : '';
    counts.set(name, (counts.get(name) ?? 0) + count);
  };
  for (const [batchId, count] of Object.entries(dropped)) add(batchId, count);
  for (const entry of all) if (!isKept.has(entry)) add((!entry.undoneBy && entry.batchId) || '', 1);
  return Object.fromEntries(counts);
}

export function droppedCount(dropped: DroppedChanges): number {
  return Object.values(dropped).reduce((sum, count) => sum + count, 0);
}
