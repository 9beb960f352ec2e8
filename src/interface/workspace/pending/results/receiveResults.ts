import type { ItemOperationResult } from '../../../../shared/protocol/tables';
import { notifyError, notifyInfo, notifySuccess } from '../../../state/Notifications';
import { randomId } from '../../../utils/randomId';
import type { ItemHistoryEntry } from '../../types';
import type { PendingContext } from '../PendingServices';
import { failureReason, failureText, undoFailureText } from './failureTexts';
import { lostAttributes } from './lostAttributes';
import { notifyLostAttributes } from './notifyLostAttributes';
import { recordWrites } from './recordWrites';
import { restoredRow, savedRows } from './savedRows';

const MAX_NAMED_FAILURES = 3;

type UndoAll = (entries: readonly ItemHistoryEntry[]) => void;

/** Takes the answer to one write, which may be an undo; then `batchId` says what it was undone together with. */
export function receiveResult(
  context: PendingContext,
  result: ItemOperationResult,
  { undoAll, batchId }: { undoAll: UndoAll; batchId?: string | undefined },
): void {
  const { queue } = context;
  const { id, error, params, undoOf, tablePath } = result;
  if (error) {
    const text = undoOf ? undoFailureText(result) : failureText(result);
    const title = undoOf ? 'Undo failed' : 'Operation Failed';
    notifyError(text, title, () => ({ type: 'SHOW_MODAL', params, data: error }));
    if (undoOf) {
      queue.dispatch({ type: 'DISCARD', id });
      context.history.dispatch({ type: 'UNDO_FAILED', tablePath, id: undoOf, error: text });
    } else {
      queue.dispatch({ type: 'MARK_FAILED', id, error });
    }
    return;
  }
  showSaved(context, [result]);
  remember(context, [result], { undoAll, batchId });
  notifySuccess(undoOf ? 'Change reverted.' : 'Operation succeeded.');
  queue.dispatch({ type: 'ADD_COMPLETED', id, params });
}

/** Takes answers to writes of one table that were sent together; the others may come in further messages. */
export function receiveResults(
  context: PendingContext,
  results: readonly ItemOperationResult[],
  undoAll: UndoAll,
): void {
  const { queue } = context;
  const successes = results.filter(({ error }) => !error);
  const failures = results.filter(({ error }) => error);
  notifyInfo(`${successes.length} / ${results.length} succeeded`);
  if (failures.length > 0) notifyFailures(failures);
  showSaved(context, successes);
  remember(context, successes, { undoAll, batchId: batchIdOf(context, results[0]?.tablePath ?? '') });
  queue.dispatch({ type: 'ADD_MANY_COMPLETED', params: successes });
  const errors = failures.flatMap(({ id, error }) => (error ? [{ id, error }] : []));
  if (errors.length > 0) queue.dispatch({ type: 'MARK_MANY_FAILED', failures: errors });
  forgetAnsweredBatches(context);
}

function batchIdOf({ batchIds }: PendingContext, tablePath: string): string {
  const batchId = batchIds.get(tablePath) ?? randomId(2);
  batchIds.set(tablePath, batchId);
  return batchId;
}

function forgetAnsweredBatches({ batchIds, queue }: PendingContext): void {
  const { enqueued } = queue.getState();
  for (const tablePath of batchIds.keys()) {
    if (!enqueued.some(write => write.tablePath === tablePath && write.isLoading)) batchIds.delete(tablePath);
  }
}

function notifyFailures(failures: readonly ItemOperationResult[]): void {
  const details = failures.slice(0, MAX_NAMED_FAILURES).map(failureReason).join(' ');
  const count = `${failures.length} ${failures.length === 1 ? 'operation' : 'operations'}`;
  notifyError(`${count} failed and stay queued for retry. ${details}`, 'Show all failures', () => ({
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

/** Every tab of a table may show rows that were written. */
function showSaved({ tabs, queue }: PendingContext, results: readonly ItemOperationResult[]): void {
  for (const tab of tabs.getState().tabs) {
    const ofTable = results.filter(({ tablePath }) => tablePath === tab.tablePath);
    const actions = [
      ...savedRows(
        tab,
        ofTable.filter(({ undoOf }) => !undoOf),
      ),
      ...ofTable.filter(({ undoOf }) => undoOf).flatMap(result => restoredRow(tab, result, queue.getState().enqueued)),
    ];
    for (const action of actions) tabs.dispatch(action);
  }
}

/** Records the writes, and says when one of them took more from its item than the user could know. */
function remember(
  context: PendingContext,
  results: readonly ItemOperationResult[],
  { undoAll, batchId }: { undoAll: UndoAll; batchId?: string | undefined },
): void {
  for (const { result, entries } of recordWrites(context, results, batchId)) {
    const lost = lostAttributes(result, context.origins.get(result.id));
    if (lost.length > 0 && entries.length > 0) notifyLostAttributes(lost, () => undoAll(entries.toReversed()));
  }
}
