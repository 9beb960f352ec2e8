import type { ItemOperation, ItemOperationResult } from '../../../shared/protocol/tables';
import { notifyInfo } from '../../state/Notifications';
import { findDataTab } from '../../state/tabs';
import type { ItemHistoryEntry } from '../types';
import type { PendingEdits } from './createPendingEdits';
import type { PendingContext } from './PendingServices';
import { notifyUndone } from './results/notifyUndone';
import { receiveUndone } from './results/receiveResults';
import { UndoRun } from './UndoRun';

export type UndoRuns = ReturnType<typeof createUndoRuns>;

/** Takes changes back together, and the answers to every undo. */
export function createUndoRuns(context: PendingContext, edits: PendingEdits) {
  const { channel, queue, history, tabs } = context;
  let run: UndoRun | undefined;

  function start(entries: readonly ItemHistoryEntry[]): void {
    if (!run || run.isOver) {
      run = new UndoRun({
        queue: edits.queueUndos,
        send: write => channel.send('ITEM_OPERATION_REQUEST', write),
        drop: (writes, reason) => {
          queue.dispatch({ type: 'DISCARD_MANY', ids: writes.map(({ id }) => id) });
          if (reason) for (const write of writes) markFailed(write, reason);
        },
        show,
        onWait: total => notifyInfo(`Undoing ${total} changes. Items that wait for it cannot be edited yet.`),
        onEnd: notifyUndone,
      });
    }
    run.add(entries);
  }

  function markFailed({ tablePath, undoOf = '' }: ItemOperation, error: string): void {
    history.dispatch({ type: 'UNDO_FAILED', tablePath, id: undoOf, error });
  }

  function show(results: readonly ItemOperationResult[], batchId?: string): void {
    receiveUndone(context, results, { undoAll: start, batchId });
    // A change of an item that is gone could never be saved, and has no row in which to discard it.
    const removed = results.flatMap(result =>
      result.operationType === 'DELETE' && !result.error ? [result.params.Key] : [],
    );
    const [first] = results;
    const hasTab = first && findDataTab(tabs.getState(), first)?.schema;
    if (hasTab && removed.length > 0) edits.discardRows(first.tablePath, removed);
  }

  return {
    start,
    receive(result: ItemOperationResult): void {
      if (run?.take(result)) return;
      show([result]);
      notifyUndone({ total: 1, undone: result.error ? 0 : 1, failures: result.error ? [result] : [] });
    },
  };
}
