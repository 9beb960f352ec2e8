/*
 * Puts waiting changes of one table onto the items that answered undos have left behind. The
 * undone items are indexed by the key under which a waiting change still knows them, and each
 * match goes to `edits.rebase` in a single call.
 */
import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { ItemsByKey } from '../../../state/tabs';
import type { PendingEdits } from '../createPendingEdits';
import type { PendingContext } from '../PendingServices';
import { changedKeys } from '../queuedWrites';
import { writtenItemsOf } from './writtenItems';

/**
 * Moves changes that wait onto their items as the user's own undos have left them. Otherwise their next save would find
 * that somebody has changed the items.
 */
export function moveWaitingChanges(
  { queue, origins, unanswered, keySchemas }: PendingContext,
  edits: PendingEdits,
  results: readonly ItemOperationResult[],
): void {
  // The first result names the table for all of them, so one call must not mix tables.
  const tablePath = results[0]?.tablePath ?? '';
  const waiting = queue
    .getState()
    .enqueued.filter(write => write.tablePath === tablePath && !write.isLoading && origins.has(write.id))
    .filter(({ id, operationType }) => operationType !== 'DELETE' && !unanswered.has(id));
  if (waiting.length === 0) return;
  const undone = new ItemsByKey(
    (keySchemas.get(tablePath) ?? []).map(({ AttributeName }) => AttributeName),
    results.flatMap(result => {
      const written = writtenItemsOf(result);
      // After an undo that changed the key, the waiting change still names the old one, so the
      // item at its new place is filed under `oldKey`.
      const moved = result.keyChange && written.find(({ after }) => after)?.after;
      if (moved) return [[result.keyChange!.oldKey, moved] as const];
      // An item that the undo created or removed lacks one side, and leaves nothing to move a
      // change onto.
      return written.flatMap(({ key, before, after }) => (before && after ? [[key, after] as const] : []));
    }),
  );
  const rebases = waiting.flatMap(write => {
    const [key] = changedKeys(write);
    const stored = key && undone.get(key);
    return stored ? { write, stored } : [];
  });
  if (rebases.length > 0) edits.rebase(tablePath, rebases);
}
