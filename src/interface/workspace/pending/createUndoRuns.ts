import type { ItemOperation, ItemOperationResult } from '../../../shared/protocol/tables';
import { notifyInfo } from '../../state/Notifications';
import type { ItemHistoryEntry } from '../types';
import type { PendingEdits } from './createPendingEdits';
import type { PendingContext } from './PendingServices';
import { type Loss, notifyLosses } from './results/lostAttributes';
import { notifyUndone } from './results/notifyUndone';
import { receiveUndone } from './results/receiveResults';
import { UndoRun } from './UndoRun';

export type UndoRuns = ReturnType<typeof createUndoRuns>;

/** Takes changes back together, and the answers to every undo. */
export function createUndoRuns(context: PendingContext, edits: PendingEdits) {
  const { channel, queue, history } = context;
  /** Those that last, by the path of their table. */
  const runs = new Map<string, UndoRun>();

  function send(write: ItemOperation): void {
    channel.send('ITEM_OPERATION_REQUEST', write);
  }

  /** All entries are of one table. */
  function start(entries: readonly ItemHistoryEntry[]): void {
    const [first] = entries;
    if (!first) return;
    const run = runs.get(first.tablePath) ?? createRun(first.tablePath);
    runs.set(first.tablePath, run);
    run.add(entries);
  }

  function createRun(tablePath: string): UndoRun {
    const losses: Loss[] = [];
    return new UndoRun({
      queue: entries => edits.queueUndos(entries),
      send,
      drop: (writes, reason) => {
        queue.dispatch({ type: 'DISCARD_MANY', ids: writes.map(({ id }) => id) });
        if (reason) for (const write of writes) markFailed(write, reason);
      },
      show: (results, batchId) => losses.push(...receiveUndone(context, results, batchId)),
      onWait: total => notifyInfo(`Undoing ${total} changes. Items that wait for it cannot be edited yet.`),
      onEnd: outcome => {
        runs.delete(tablePath);
        notifyUndone(outcome);
        notifyLosses(losses, start);
      },
    });
  }

  function markFailed({ tablePath, undoOf = '' }: ItemOperation, error: string): void {
    history.dispatch({ type: 'UNDO_FAILED', tablePath, id: undoOf, error });
  }

  return {
    start,
    /** Gives the id of the write; an empty one when the undo is refused. */
    undo(entry: ItemHistoryEntry, force = false): string {
      const [write] = edits.queueUndos([entry], force);
      if (write) send(write);
      return write?.id ?? '';
    },
    /** Must come before the answers to other writes, which may be of the same items. */
    showAnswers(): void {
      for (const run of runs.values()) run.showAnswers();
    },
    receive(result: ItemOperationResult): void {
      if (runs.get(result.tablePath)?.take(result)) return;
      const losses = receiveUndone(context, [result]);
      notifyUndone({ total: 1, undone: result.error ? 0 : 1, failures: result.error ? [result] : [] });
      notifyLosses(losses, start);
    },
  };
}
