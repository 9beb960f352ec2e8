import type { ItemOperationsState } from '../../../state/operations';
import type { Conflict } from './notifyConflicts';

/** Those about which the user can still decide, with their changes as these wait now. */
export function waitingConflicts(conflicts: readonly Conflict[], { enqueued }: ItemOperationsState): Conflict[] {
  const waiting = new Map(enqueued.flatMap(write => (write.isLoading ? [] : [[write.id, write]])));
  return conflicts.flatMap(conflict => {
    const write = waiting.get(conflict.write.id);
    return write ? [{ ...conflict, write }] : [];
  });
}
