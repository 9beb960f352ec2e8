import type { Item } from '../../../../shared/values';
import { NO_MARKS, type RowChanges, rowActions, unmarkRows } from '../rowMarks';
import { EditedTable } from './EditedTable';
import { noticeOfRefusal, type PendingState, type WritePlan } from './WritePlan';

/** Decides how rows go back to what was fetched. */
export function planDiscard(state: PendingState, rows: readonly Item[]): Pick<WritePlan, 'queue' | 'rows' | 'notices'> {
  try {
    const table = new EditedTable(state);
    const writes = new Set(rows.flatMap(row => table.writeOf(row) ?? []));
    const unmarked = rows.filter(row => !table.writeOf(row)).flatMap(unmarkRow);
    return {
      queue: writes.size > 0 ? [{ type: 'DISCARD_MANY', ids: Array.from(writes, ({ id }) => id) }] : [],
      rows: rowActions(table.place, ...Array.from(writes, unmarkRows), ...unmarked),
      notices: [],
    };
  } catch (error) {
    return { queue: [], rows: [], notices: [noticeOfRefusal(error)] };
  }
}

/** Its write may be gone already. */
function unmarkRow(row: Item): Partial<RowChanges>[] {
  const { __sorvanta__operationId: operationId } = row;
  return typeof operationId === 'string' ? [{ removed: [operationId], changed: [{ key: row, data: NO_MARKS }] }] : [];
}
