import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { notifyError, notifyInfo, notifySuccess } from '../../../state/Notifications';
import { randomId } from '../../../utils/randomId';
import type { PendingEdits } from '../createPendingEdits';
import type { PendingContext } from '../PendingServices';
import { discardOrphans } from './discardOrphans';
import { failureReason, failureText, undoFailureText } from './failureTexts';
import { type Loss, lostAttributes, notifyLosses, type UndoAll } from './lostAttributes';
import { recordWrites } from './recordWrites';
import { settleConflicts } from './settleConflicts';
import { showStored } from './showStored';

const MAX_NAMED_FAILURES = 3;

/** What follows from the answers to a save. */
interface Followers {
  edits: PendingEdits;
  undoAll: UndoAll;
}

/** Takes the answer to one write. */
export function receiveResult(
  context: PendingContext,
  result: ItemOperationResult,
  { edits, undoAll }: Followers,
): void {
  const { queue } = context;
  const { id, error, params } = result;
  if (error) {
    queue.dispatch({ type: 'MARK_FAILED', id, error });
    if (settleConflicts(context, edits, [result]).length === 0) return;
    notifyError(failureText(result), 'Operation Failed', () => ({ type: 'SHOW_MODAL', params, data: error }));
    return;
  }
  showStored(context, [result]);
  notifyLosses(remember(context, [result]), undoAll);
  notifySuccess('Operation succeeded.');
  queue.dispatch({ type: 'ADD_COMPLETED', id, params });
}

/** Takes answers to undos of changes of one table. Those with a `batchId` can be brought back together. */
export function receiveUndone(
  context: PendingContext,
  results: readonly ItemOperationResult[],
  batchId?: string,
): Loss[] {
  const { queue, history } = context;
  const undone = results.filter(({ error }) => !error);
  showStored(context, undone);
  const losses = remember(context, undone, batchId);
  queue.dispatch({ type: 'ADD_MANY_COMPLETED', params: undone });
  discardOrphans(context, undone);
  const failed = results.filter(({ error }) => error);
  if (failed.length > 0) queue.dispatch({ type: 'DISCARD_MANY', ids: failed.map(({ id }) => id) });
  for (const result of failed) {
    const { tablePath, undoOf = '' } = result;
    history.dispatch({ type: 'UNDO_FAILED', tablePath, id: undoOf, error: undoFailureText(result) });
  }
  return losses;
}

/** Takes answers to writes of one table that were sent together; the others may come in further messages. */
export function receiveResults(
  context: PendingContext,
  results: readonly ItemOperationResult[],
  { edits, undoAll }: Followers,
): void {
  const { queue } = context;
  const successes = results.filter(({ error }) => !error);
  const failures = results.filter(({ error }) => error);
  notifyInfo(`${successes.length} / ${results.length} succeeded`);
  showStored(context, successes);
  const batchId = batchIdOf(context, results[0]?.tablePath ?? '');
  notifyLosses(remember(context, successes, batchId), undoAll);
  queue.dispatch({ type: 'ADD_MANY_COMPLETED', params: successes });
  const errors = failures.flatMap(({ id, error }) => (error ? [{ id, error }] : []));
  if (errors.length > 0) queue.dispatch({ type: 'MARK_MANY_FAILED', failures: errors });
  const others = settleConflicts(context, edits, failures);
  if (others.length > 0) notifyFailures(others, queuedIds(context));
  forgetAnsweredBatches(context);
}

function batchIdOf({ batchIds }: PendingContext, tablePath: string): string {
  const batchId = batchIds.get(tablePath) ?? randomId(2);
  batchIds.set(tablePath, batchId);
  return batchId;
}

function forgetAnsweredBatches({ batchIds, queue }: PendingContext): void {
  const saved = queue.getState().enqueued.filter(({ isLoading, undoOf }) => isLoading && !undoOf);
  for (const tablePath of batchIds.keys()) {
    if (!saved.some(write => write.tablePath === tablePath)) batchIds.delete(tablePath);
  }
}

/** A page that was loaded anew gets the answers to writes of the one before it, which are in no queue. */
function queuedIds({ queue }: PendingContext): ReadonlySet<string> {
  return new Set(queue.getState().enqueued.map(({ id }) => id));
}

function notifyFailures(failures: readonly ItemOperationResult[], queued: ReadonlySet<string>): void {
  const details = failures.slice(0, MAX_NAMED_FAILURES).map(failureReason).join(' ');
  const count = `${failures.length} ${failures.length === 1 ? 'operation' : 'operations'}`;
  const isQueued = failures.every(({ id }) => queued.has(id));
  const outcome = isQueued ? 'failed and stay queued for retry' : 'failed and must be made again after the reload';
  notifyError(`${count} ${outcome}. ${details}`, 'Show all failures', () => ({
    type: 'SHOW_MODAL',
    params: failures.length === 1 ? failures[0]?.params : undefined,
    data: {
      failures: failures.map(({ id, operationType, tablePath, error, params }) => ({
        id,
        operationType,
        tablePath,
        error,
        params,
      })),
    },
  }));
}

/** Records the writes, and finds those that took more from their items than the user could know. */
function remember(context: PendingContext, results: readonly ItemOperationResult[], batchId?: string): Loss[] {
  return recordWrites(context, results, batchId)
    .filter(({ entries }) => entries.length > 0)
    .map(({ result, entries }) => ({ entries, names: lostAttributes(result, context.origins.get(result.id)) }))
    .filter(({ names }) => names.length > 0);
}
