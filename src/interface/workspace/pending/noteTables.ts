import type { NewWrite } from '../../state/operations';
import { findDataTab } from '../../state/tabs';
import type { PendingServices } from './PendingServices';

/** The queue, except that each write notes where its table is: its profile may reach another one by the time it is sent. */
export function noteTables({ queue, tabs, history }: PendingServices): PendingServices['queue'] {
  function note<Write extends NewWrite>(writes: readonly Write[]): Write[] {
    const waiting = new Map(queue.getState().enqueued.map(write => [write.id, write]));
    const entries = Object.values(history.getState().entries).flat();
    const changes = new Map(writes.some(({ options }) => options?.undoOf) ? entries.map(each => [each.id, each]) : []);
    return writes.map(write => {
      const { undoOf = '', undoForce } = write.options ?? {};
      // What is moved onto an item as it is now, or taken back, stays with the table where it was begun.
      const former = waiting.get(write.id ?? '') ?? (undoForce ? undefined : changes.get(undoOf));
      const { place } = former ?? findDataTab(tabs.getState(), write) ?? {};
      return place ? { ...write, options: { ...write.options, place } } : write;
    });
  }
  return {
    ...queue,
    dispatch(action) {
      if (action.type === 'ADD_MANY') queue.dispatch({ ...action, writes: note(action.writes) });
      else if (action.type === 'ADD' || action.type === 'EXECUTE_IMMEDIATELY') queue.dispatch(note([action])[0]!);
      else queue.dispatch(action);
    },
  };
}
