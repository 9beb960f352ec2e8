import type { CopyItemsResult } from '../../../shared/protocol/tableTools';
import { countOf } from '../../../shared/text/countOf';
import { notifyError, notifySuccess, notifyWarning } from '../../state/Notifications';

/** Says how a copy into a table ended. */
export function notifyCopied({ copied, skipped, failed, error }: CopyItemsResult, total: number, table: string): void {
  if (error) notifyError(error.message, 'Copy failed');
  else if (failed.length > 0) {
    notifyWarning(`Copied ${copied} of ${total} items to ${table}; ${failed.length} failed.`);
  } else {
    notifySuccess(`Copied ${countOf(copied, 'item')} to ${table}${skipped > 0 ? ` (${skipped} skipped)` : ''}`);
  }
}
