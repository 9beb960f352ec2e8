import type { BulkUpdateResult } from '../../../shared/protocol/tableTools';
import { countOf, formatCount } from '../../../shared/text/countOf';
import { notifyError, notifySuccess, notifyWarning } from '../../state/Notifications';

/** Says how a bulk update ended. When nobody looks at its dialog any more, only what the user would not expect. */
export function notifyOutcome(result: BulkUpdateResult, tableName: string, isWatched: boolean): void {
  const { total, updated, failed, cancelled, error } = result;
  if (error && updated > 0) {
    notifyError(
      `${formatCount(updated)} of ${countOf(total, 'item')} in ${tableName} were updated. ${error.message}`,
      'Bulk edit incomplete',
    );
  } else if (error) {
    notifyError(error.message, 'Bulk edit failed');
  } else if (cancelled) {
    notifyWarning(`Bulk edit cancelled after ${formatCount(updated)} of ${formatCount(total)} item(s) were updated.`);
  } else if (failed > 0) {
    notifyWarning(
      `Updated ${formatCount(updated)} of ${formatCount(total)} items in ${tableName}; ${formatCount(failed)} failed.`,
    );
  } else if (isWatched) {
    notifySuccess(`Updated ${countOf(updated, 'item')} in ${tableName}. Undo is available in the History panel.`);
  }
}
