/*
 * Sorts the result of a bulk update into at most one notice: an error comes before a cancellation,
 * a cancellation before failed or skipped items, and plain success last. The counts overlap in the
 * result, so they are first split into separate ones. A success notice that offers undo stays tied
 * to the history and goes once nothing of this run can be undone.
 */
import { countOf, formatCount } from '../../../shared/text/countOf';
import { notifyError, notifySuccess, notifyWarning, withdrawNoticeWhen } from '../../state/Notifications';
import { windowHistory } from '../history/ItemHistoryContext';
import { writeIdOf } from '../history/otherHalfOf';
import { hasUndoable } from '../history/useItemHistory';
import type { BulkOutcome } from './runBulkUpdate';
import { createdCount, skippedCount, unchangedCount } from './skippedCount';

/** Says how a bulk update ended. When nobody looks at its dialog any more, only what the user would not expect. */
export function notifyOutcome(result: BulkOutcome, tableName: string, isWatched: boolean): void {
  const { total, skipped, unchanged, created, cancelled, error } = result;
  // The result counts unchanged and recreated items as updated too: 6 updated with 1 unchanged and
  // 2 created reads as 3 updated.
  const updated = result.updated - unchanged - created;
  const failed = result.failed - result.unanswered;
  // The connection to the program broke off, and the update may have gone on.
  const isCutOff = error?.code === 'IPC_ERROR';
  // After a break, the rest of the last known total is in doubt: of 100 items with 40 updated, 2
  // failed and 3 skipped, 55 are.
  const unanswered = result.unanswered + (isCutOff ? total - result.updated - result.failed - skipped : 0);
  const doubt = unanswered > 0 ? [`${countOf(unanswered, 'item')} got no answer and may have been updated`] : [];
  const others = [...createdCount(created), ...unchangedCount(unchanged), ...skippedCount(skipped), ...doubt]
    .map(text => ` ${text}.`)
    .join('');
  if (error && result.updated + unanswered > 0) {
    const event = unanswered > 0 ? 'are known to be updated' : 'were updated';
    notifyError(
      `${formatCount(updated)} of ${countOf(total, 'item')} in ${tableName} ${event}.${others} ${error.message}`,
      'Bulk edit incomplete',
    );
  } else if (isCutOff) {
    // Reached when the counts leave nothing in doubt, for instance because the break came before
    // any progress and the total is still 0. So no number is given.
    notifyError(`Items in ${tableName} may have been updated. ${error.message}`, 'Bulk edit incomplete');
  } else if (error) {
    notifyError(error.message, 'Bulk edit failed');
  } else if (cancelled) {
    notifyWarning(
      `Bulk edit cancelled after ${formatCount(updated)} of ${formatCount(total)} item(s) were updated.${others}`,
    );
  } else if (result.failed + skipped > 0) {
    // Unanswered items also lead into this branch, but the sentence on doubt tells of them, not
    // this one.
    const failures = failed > 0 ? `; ${formatCount(failed)} failed` : '';
    notifyWarning(
      `Updated ${formatCount(updated)} of ${formatCount(total)} items in ${tableName}${failures}.${others}`,
    );
  } else if (isWatched) {
    const undo = updated + created > 0 ? ' Undo is available in the History panel.' : '';
    const text = `Updated ${countOf(updated, 'item')} in ${tableName}.${others}${undo}`;
    notifySuccess(text);
    // Looks for this run's own request id, so undoable entries of other edits don't keep the
    // notice up.
    const canUndo = () => hasUndoable(windowHistory.getState(), ({ id }) => writeIdOf(id) === result.requestId);
    if (undo) withdrawNoticeWhen(() => !canUndo(), 'success', text);
  }
}
