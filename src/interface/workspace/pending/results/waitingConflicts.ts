import type { ItemOperationsState } from '../../../state/operations';
import type { Conflict } from './notifyConflicts';

/** Those about which the user can still decide: what was changed, sent or discarded since is no longer the same. */
export function waitingConflicts(conflicts: readonly Conflict[], { enqueued }: ItemOperationsState): Conflict[] {
  const waiting = new Set(enqueued.flatMap(({ isLoading, params }) => (isLoading ? [] : [params])));
  return conflicts.filter(({ write }) => waiting.has(write.params));
}
