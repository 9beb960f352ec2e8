import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { notifySuccess } from '../../../state/Notifications';
import { historyEntryId, writeIdOf } from '../../history/otherHalfOf';
import type { PendingEdits } from '../createPendingEdits';
import type { PendingContext } from '../PendingServices';
import { isItemGone, isKeyTaken, undoFailureText } from './failureTexts';
import { type Loss, lostAttributes, notifyLosses, type UndoAll } from './lostAttributes';
import { notifyFailures } from './notifyFailures';
import type { EndedSave } from './RunningSaves';
import { recordWrites } from './recordWrites';
import { settleConflicts } from './settleConflicts';
import { showStored } from './showStored';

/** What follows from the answers to a save. */
interface Followers {
  edits: PendingEdits;
  undoAll: UndoAll;
}

/** Takes the answer to one write. */
export function receiveResult(context: PendingContext, result: ItemOperationResult, followers: Followers): void {
  const { queue, saves, leftOut } = context;
  const { edits, undoAll } = followers;
  const { id, error, params } = result;
  if (error) {
    queue.dispatch({ type: 'MARK_FAILED', id, error });
    const failures = withoutSessionEnds(settleConflicts(context, edits, [result]));
    if (failures.length > 0) notifyFailures(context, failures, true);
  } else {
    showStored(context, [result]);
    leftOut.follow([result]);
    notifyLosses(context, remember(context, [result]), undoAll);
    notifySuccess('Operation succeeded.');
    queue.dispatch({ type: 'ADD_COMPLETED', id, params });
  }
  tellEnd(context, saves.addSingle(result, queue.getState()), followers);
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
    const { tablePath, undoOf = '', keyChange } = result;
    const obstacle = { isItemGone: isItemGone(result), isKeyTaken: isKeyTaken(result) };
    // An item that had got another key has two entries. This stands at the place of which it speaks, and holds for both.
    const halves = keyChange ? [0, 1].map(half => historyEntryId(writeIdOf(undoOf), half)) : [undoOf];
    const told = halves.length > 1 && obstacle.isKeyTaken ? 1 : 0;
    for (const [index, id] of halves.entries()) {
      const error = index === told ? undoFailureText(result) : undefined;
      history.dispatch({ type: 'UNDO_FAILED', tablePath, id, error, ...obstacle });
    }
  }
  return losses;
}

/** Takes answers to writes of one table that were sent together; the others may come in further messages. */
export function receiveResults(
  context: PendingContext,
  results: readonly ItemOperationResult[],
  followers: Followers,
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
  tellEnd(context, saves.add(results, losses, queue.getState()), followers);
}

function tellEnd(context: PendingContext, { failures, losses }: EndedSave, { edits, undoAll }: Followers): void {
  notifyLosses(context, losses, undoAll);
  // What was discarded since it failed is of no interest any more.
  const queued = new Set(context.queue.getState().enqueued.map(({ id }) => id));
  const open = failures.filter(({ id }) => queued.has(id));
  const others = withoutSessionEnds(settleConflicts(context, edits, open));
  if (others.length > 0) notifyFailures(context, others);
}

/** The end of a session has a notice of its own, which says what to do. The changes wait. */
function withoutSessionEnds(failures: readonly ItemOperationResult[]): readonly ItemOperationResult[] {
  const isTold = failures.some(({ error }) => error?.code === 'AUTH_REQUIRED');
  return isTold ? failures.filter(({ error }) => error?.kind !== 'signed-out') : failures;
}

/** Whether any of them is about a write that is queued. The page before this one may have sent others. */
export function areOwn({ queue }: PendingContext, answers: readonly ItemOperationResult[]): boolean {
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
