import type { Item } from '../../../../shared/values';
import { EditedTable } from './EditedTable';
import { noticeOfRefusal, type PendingState, type WritePlan } from './WritePlan';

/** Decides how rows go back to what was fetched. */
export function planDiscard(state: PendingState, rows: readonly Item[]): Pick<WritePlan, 'queue' | 'notices'> {
  try {
    const table = new EditedTable(state);
    const ids = [...new Set(rows.flatMap(row => table.waitingWriteOf(row)?.id ?? []))];
    return { queue: [{ type: 'DISCARD_MANY', ids }], notices: [] };
  } catch (error) {
    return { queue: [], notices: [noticeOfRefusal(error)] };
  }
}
