import type { ItemOperationsState } from './itemOperationsReducer';

/** Whether changes of the table wait to be saved. An undo is sent at once and does not count. */
export function hasWaitingChanges({ enqueued }: ItemOperationsState, tablePath: string | undefined): boolean {
  return enqueued.some(write => write.tablePath === tablePath && !write.undoOf);
}
