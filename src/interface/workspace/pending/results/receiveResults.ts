import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { notifySuccess } from '../../../state/Notifications';
import { isItemGone, isKeyTaken, undoFailureText } from '../notices/failureTexts';
import { notifyFailures } from '../notices/notifyFailures';
import type { PendingContext } from '../PendingServices';
import { undoneIdsOf } from '../queuedWrites';
import { showStored } from '../stored/showStored';
import { type Loss, lostAttributes, notifyLosses, type UndoAll } from './lostAttributes';
import type { EndedSave } from './RunningSaves';
import { recordWrites } from './recordWrites';
import { settleConflicts } from './settleConflicts';

/** Takes the answer to one write. */
export function receiveResult(context: PendingContext, result: ItemOperationResult, undoAll: UndoAll): void {
  const { queue, saves, leftOut } = context;
  const { id, error, params } = result;
  if (error) {
    queue.dispatch({ type: 'MARK_FAILED', id, error });
    tellFailures(context, [result], true);
  } else {
    showStored(context, [result]);
    leftOut.follow([result]);
    notifyLosses(context, remember(context, [result]), undoAll);
    notifySuccess('Operation succeeded.');
    queue.dispatch({ type: 'ADD_COMPLETED', id, params });
  }
  tellEnd(context, saves.addSingle(result, queue.getState()), undoAll);
}

/** Takes answers to undos of changes of one table. */
export function receiveUndone(context: PendingContext, results: readonly ItemOperationResult[]): Loss[] {
  const { queue, history } = context;
  const undone = results.filter(({ error }) => !error);
  // A refused undo brings the item that others have changed.
  showStored(context, results);
  const losses = remember(context, undone);
  queue.dispatch({ type: 'ADD_MANY_COMPLETED', params: undone });
  const failed = results.filter(({ error }) => error);
  context.gone.add(failed.filter(isItemGone));
  if (failed.length > 0) queue.dispatch({ type: 'DISCARD_MANY', ids: failed.map(({ id }) => id) });
  for (const result of failed) {
    const obstacle = { isItemGone: isItemGone(result), isKeyTaken: isKeyTaken(result) };
    // Of two entries, that of the place of which it speaks has the reason.
    const told = result.keyChange && obstacle.isKeyTaken ? 1 : 0;
    for (const [index, id] of undoneIdsOf(result).entries()) {
      const error = index === told ? undoFailureText(result) : undefined;
      history.dispatch({ type: 'UNDO_FAILED', tablePath: result.tablePath, id, error, ...obstacle });
    }
  }
  return losses;
}

/** Takes answers to writes of one table that were sent together; the others may come in further messages. */
export function receiveResults(
  context: PendingContext,
  results: readonly ItemOperationResult[],
  undoAll: UndoAll,
): void {
  const { queue, saves, leftOut } = context;
  const successes = results.filter(({ error }) => !error);
  const failures = results.filter(({ error }) => error);
  showStored(context, successes);
  leftOut.follow(successes);
  const losses = remember(context, successes);
  queue.dispatch({ type: 'ADD_MANY_COMPLETED', params: successes });
  const errors = failures.flatMap(({ id, error }) => (error ? [{ id, error }] : []));
  if (errors.length > 0) queue.dispatch({ type: 'MARK_MANY_FAILED', failures: errors });
  tellEnd(context, saves.add(results, losses, queue.getState()), undoAll);
}

function tellEnd(context: PendingContext, { failures, losses }: EndedSave, undoAll: UndoAll): void {
  notifyLosses(context, losses, undoAll);
  // What was discarded since it failed is of no interest any more.
  const queued = new Set(context.queue.getState().enqueued.map(({ id }) => id));
  const open = failures.filter(({ id }) => queued.has(id));
  tellFailures(context, open);
}

function tellFailures(context: PendingContext, failures: readonly ItemOperationResult[], isSingle = false): void {
  const others = settleConflicts(context, failures);
  // The end of a session has a notice of its own, which says what to do. The changes wait.
  const isTold = others.some(({ error }) => error?.code === 'AUTH_REQUIRED');
  const untold = isTold ? others.filter(({ error }) => error?.kind !== 'signed-out') : others;
  if (untold.length > 0) notifyFailures(context, untold, isSingle);
}

/** Whether any of them is about a write that is queued. The page before this one may have sent others. */
export function areAwaited({ queue }: PendingContext, answers: readonly ItemOperationResult[]): boolean {
  const ids = new Set(answers.map(({ id }) => id));
  return queue.getState().enqueued.some(({ id }) => ids.has(id));
}

/** Records the writes, and finds those that took more from their items than the user could know. */
function remember(context: PendingContext, results: readonly ItemOperationResult[]): Loss[] {
  return recordWrites(context, results)
    .filter(({ entries }) => entries.length > 0)
    .map(({ result, entries }) => ({ entries, names: lostAttributes(result, context.origins.get(result.id)) }))
    .filter(({ names }) => names.length > 0);
}
