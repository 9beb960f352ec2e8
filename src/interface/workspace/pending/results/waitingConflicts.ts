import { attributeValuesEqual, ownMember } from '../../../../shared/values';
import type { ItemOperationsState } from '../../../state/operations';
import { pendingImageOf } from '../pendingImageOf';
import type { Conflict } from './notifyConflicts';

/** Those about which the user can still decide, with their changes as these wait now. */
export function waitingConflicts(conflicts: readonly Conflict[], { enqueued }: ItemOperationsState): Conflict[] {
  const waiting = new Map(enqueued.flatMap(write => (write.isLoading ? [] : [[write.id, write]])));
  return conflicts.flatMap(conflict => {
    const write = waiting.get(conflict.write.id);
    const { stored, names } = conflict;
    const image = write && stored && pendingImageOf(write, stored);
    const isSettled =
      image && names.every(name => attributeValuesEqual(ownMember(image, name), ownMember(stored, name)));
    return write && !isSettled ? [{ ...conflict, write }] : [];
  });
}
