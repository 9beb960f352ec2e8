import type { Item } from '../../../../shared/values';
import { NO_MARKS, rowActions, unmarkRows } from '../rowMarks';
import { EditedTable } from './EditedTable';
import { noticeOfRefusal, type PendingState, type WritePlan } from './WritePlan';

/** Decides how a row goes back to what was fetched. */
export function planDiscard(state: PendingState, row: Item): Pick<WritePlan, 'queue' | 'rows' | 'notices'> {
  try {
    const table = new EditedTable(state);
    const write = table.writeOf(row);
    if (write) {
      return {
        queue: [{ type: 'DISCARD', id: write.id }],
        rows: rowActions(table.place, unmarkRows(write)),
        notices: [],
      };
    }
    const { __sorvanta__operationId: operationId } = row;
    if (typeof operationId !== 'string') return { queue: [], rows: [], notices: [] };
    return {
      queue: [],
      rows: rowActions(table.place, { removed: [operationId], changed: [{ key: row, data: NO_MARKS }] }),
      notices: [],
    };
  } catch (error) {
    return { queue: [], rows: [], notices: [noticeOfRefusal(error)] };
  }
}
