import { countOf, formatCount } from '../../../../shared/text/countOf';
import { dismissToast, showToast } from '../../../ui';

export interface SaveCount {
  tablePath: string;
  succeeded: number;
  /** Of these, deletions that have found nothing to delete. */
  gone: number;
  /** Of these, deletions of items that had more than was loaded: whatever was new there went unseen. */
  unseen: number;
  /** Of all writes that were sent together. */
  total: number;
  isDone: boolean;
}

const idOf = (tablePath: string) => `save ${tablePath}`;

/** Shows how far a save has got, in one notice for each table. */
export function notifySave({ tablePath, succeeded, gone, unseen, total, isDone }: SaveCount): void {
  const count = `${formatCount(succeeded)} / ${formatCount(total)} succeeded${isDone ? '' : ' so far'}`;
  const notes = [
    gone > 0 && `${countOf(gone, 'item')} had been deleted or given another key already.`,
    unseen > 0 && `${countOf(unseen, 'deleted item')} had values that were not loaded: the history has them.`,
  ].filter(Boolean);
  showToast(notes.length > 0 ? `${count}. ${notes.join(' ')}` : count, {
    id: idOf(tablePath),
    ...(!isDone && { duration: Number.POSITIVE_INFINITY }),
  });
}

/** What a notice about failed writes is about: the next one takes its place. */
export const failuresOf = (tablePath: string) => `failures ${tablePath}`;

export const conflictsOf = (tablePath: string) => `conflicts ${tablePath}`;

export const movesOf = (tablePath: string) => `moves ${tablePath}`;

/** That changes wait which the user may not see. */
export const waitingIn = (tablePath: string) => `waiting ${tablePath}`;

export const undosOf = (tablePath: string) => `undo ${tablePath}`;

export function dismissSave(tablePath: string): void {
  dismissToast(idOf(tablePath));
}
