import { formatCount } from '../../../shared/text/countOf';
import type { ItemHistoryEntry } from '../types';
import { type DroppedChanges, droppedCount } from './droppedChanges';

/** Says that there were other changes; undefined when none is missing. */
export function droppedText(dropped: DroppedChanges): string | undefined {
  const count = droppedCount(dropped);
  if (count === 0) return undefined;
  // A changed key has two.
  const entries = count === 1 ? 'entry was' : 'entries were';
  return `${formatCount(count)} more ${entries} dropped to make room.`;
}

/** Says how much of the change that would be undone next is lost; undefined when nothing is. */
export function partialUndoText(next: readonly ItemHistoryEntry[], dropped: DroppedChanges): string | undefined {
  const batchId = next[0]?.batchId;
  const missing = batchId === undefined ? 0 : (dropped[batchId] ?? 0);
  if (missing === 0) return undefined;
  const subject = missing === 1 ? 'One' : formatCount(missing);
  return `${subject} of the items changed together last can no longer be undone: there was no room to keep what was there before.`;
}
