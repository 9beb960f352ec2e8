/*
 * Turns the outcome of a copy into one notice: an error when the copy broke off, a warning when
 * single items failed, otherwise a success. Items without an answer are told apart from refused
 * ones, because the target may hold them.
 */
import type { CopyFailure, CopyItemsResult } from '../../../shared/protocol/tableTools';
import { countOf, formatCount } from '../../../shared/text/countOf';
import { notifyError, notifySuccess, notifyWarning } from '../../state/Notifications';

/** Says how a copy into a table ended. */
export function notifyCopied({ copied, skipped, failed, error }: CopyItemsResult, total: number, table: string): void {
  const unanswered = countUnanswered(failed);
  const doubt = `${countOf(unanswered, 'item')} got no answer and may or may not be in ${table}.`;
  if (error && unanswered > 0) notifyError(`${error.message} ${doubt}`, 'Copy incomplete');
  else if (error) notifyError(error.message, copied > 0 ? 'Copy incomplete' : 'Copy failed');
  else if (failed.length > 0) {
    // The unanswered items are among the failed ones: of 5 failures with 2 unanswered, 3 were
    // refused.
    const refused = failed.length - unanswered;
    const counts = `Copied ${formatCount(copied)} of ${formatCount(total)} items to ${table}`;
    notifyWarning(
      `${counts}${refused > 0 ? `; ${formatCount(refused)} failed` : ''}.${unanswered > 0 ? ` ${doubt}` : ''}`,
    );
  } else {
    notifySuccess(
      `Copied ${countOf(copied, 'item')} to ${table}${skipped > 0 ? ` (${formatCount(skipped)} skipped)` : ''}`,
    );
  }
}

/** How many of them the target may hold all the same. */
export function countUnanswered(failed: readonly CopyFailure[]): number {
  return failed.filter(({ isUnanswered }) => isUnanswered).length;
}
