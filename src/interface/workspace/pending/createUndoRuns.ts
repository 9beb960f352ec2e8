/*
 * Undoes history entries in two ways: many at once through an `UndoRun`, of which a table has one
 * at a time, or singly by queueing and sending one write. Answers come in through `receive`, where
 * a run may claim its own and the rest are handled as single undos. Both ways meet in `show`,
 * which applies results, and in `finish`, which reports the outcome; lost attributes are told
 * after that. The `runs` map is the shared state, and a run leaves it when it ends.
 */
import type { ItemOperationResult } from '../../../shared/protocol/tables';
import { notifyInfo, notifyWarning } from '../../state/Notifications';
import { refetchTables } from '../../state/tabs';
import { areUndos } from '../history/latestChange';
import { isUndoable, withoutUndone } from '../history/useItemHistory';
import type { ItemHistoryEntry } from '../types';
import type { PendingEdits } from './createPendingEdits';
import { isInDoubt } from './notices/failureTexts';
import { notifyUndone } from './notices/notifyUndone';
import type { PendingContext } from './PendingServices';
import { discardOrphans } from './results/discardOrphans';
import { type Loss, notifyLosses } from './results/lostAttributes';
import { receiveUndone } from './results/receiveResults';
import { moveWaitingChanges } from './stored/moveWaitingChanges';
import { isDeletedAgain, type UndoOutcome, UndoRun } from './UndoRun';

export type UndoRuns = ReturnType<typeof createUndoRuns>;

/** Takes changes back together, and the answers to every undo. */
export function createUndoRuns(context: PendingContext, edits: PendingEdits) {
  const { channel, history } = context;
  /** Those that last, by the path of their table. */
  const runs = new Map<string, UndoRun>();

  // Orphans are sought only among the undos that succeeded, while waiting changes are moved with
  // all results, failed ones included. The losses are returned, not told, so that a run can
  // collect them until its end.
  function show(results: readonly ItemOperationResult[]): Loss[] {
    const losses = receiveUndone(context, results);
    const undone = results.filter(({ error }) => !error);
    discardOrphans(context, undone);
    moveWaitingChanges(context, results);
    return losses;
  }

  /** All entries are of one table. */
  function start(entries: readonly ItemHistoryEntry[], isForced = false): void {
    const [first] = entries;
    if (!first) return;
    const run = runs.get(first.tablePath) ?? createRun(first.tablePath);
    // Stored before `add`: a run that ends during that call removes itself, and would stay behind
    // if it were stored afterwards. Entries for a table with a run under way join that run.
    runs.set(first.tablePath, run);
    run.add(entries, isForced);
  }

  /** For a notice that may stand there for long. */
  const undoLosses = (entries: readonly ItemHistoryEntry[]) => start(withoutUndone(entries, history.getState()));

  /** What was undone meanwhile stays so. */
  function force(tablePath: string, ids: readonly string[]): void {
    const recorded = history.getState().entries[tablePath] ?? [];
    const known = recorded.filter(({ id }) => ids.includes(id));
    // Of two ids with one undone already, the other alone is started. With none open a notice is
    // given, and `start` returns at the empty list.
    const open = known.filter(isUndoable);
    if (known.length === 0) notifyWarning('The history does not have these changes any more, so they stay.');
    else if (open.length === 0) notifyInfo('These changes are undone already.');
    start(open, true);
  }

  function finish(tablePath: string, outcome: UndoOutcome, answers: readonly ItemOperationResult[]): void {
    notifyUndone(context, tablePath, outcome, ids => force(tablePath, ids));
    // The rows still look as before, which nobody can tell now.
    if (outcome.failures.some(isInDoubt)) refetchTables(context.tabs, [tablePath]);
    else context.leftOut.follow(answers);
  }

  function createRun(tablePath: string): UndoRun {
    // Both lists grow over all calls of `show` in this run and are used once, in `onEnd`.
    const losses: Loss[] = [];
    const answers: ItemOperationResult[] = [];
    return new UndoRun({
      context,
      edits,
      tablePath,
      show: results => {
        answers.push(...results);
        losses.push(...show(results));
      },
      onEnd: outcome => {
        // Removed first, so that an undo started from one of the notices below gets a new run and
        // does not join the ended one.
        runs.delete(tablePath);
        finish(tablePath, outcome, answers);
        notifyLosses(context, losses, undoLosses);
      },
    });
  }

  return {
    start,
    undoLosses,
    /** Gives the id of the write; an empty one when the undo is refused. */
    undo(entry: ItemHistoryEntry, force = false): string {
      // `queueUndos` marks the write as started without sending it, so it has to be sent here.
      const [write] = edits.queueUndos([entry], force);
      if (write) channel.send('ITEM_OPERATION_REQUEST', write);
      return write?.id ?? '';
    },
    /** Must come before the answers to other writes, which may be of the same items. */
    showAnswers(): void {
      for (const run of runs.values()) run.showAnswers();
    },
    receive(result: ItemOperationResult): void {
      // A result that no run takes belongs to an undo sent on its own.
      if (runs.get(result.tablePath)?.take(result)) return;
      const losses = show([result]);
      const failures = result.error ? [result] : [];
      // Read after `show`, so the questions below are put to the history with this result applied.
      const known = history.getState().entries[result.tablePath] ?? [];
      const isRedo = areUndos(
        known.filter(({ id }) => id === result.undoOf),
        known,
      );
      // There is one result, so an error gives 1 - 1 = 0 undone and success gives 1 - 0 = 1.
      const undone = 1 - failures.length;
      const deletedAgain = isDeletedAgain(result, known) ? 1 : 0;
      finish(result.tablePath, { total: 1, undone, failures, refusedIds: [], isRedo, deletedAgain }, [result]);
      notifyLosses(context, losses, undoLosses);
    },
  };
}
