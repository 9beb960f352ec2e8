import type { Item } from '../../../../shared/values';
import { changedKeys, keysOfWrite } from '../queuedWrites';
import { EditedTable } from './EditedTable';
import { noticeOfRefusal, type PendingState, refuse, type WritePlan } from './WritePlan';

export interface DiscardPlan extends Pick<WritePlan, 'queue' | 'notices'> {
  /** Items whose earlier changes wait again, with the keys that they had then, as they are loaded now. */
  returned: (readonly [key: Item, stored: Item])[];
}

/** Decides how rows go back to what was fetched. One that was to be deleted has its earlier change again. */
export function planDiscard(state: PendingState, rows: readonly Item[]): DiscardPlan {
  try {
    return planReturn(new EditedTable(state), rows);
  } catch (error) {
    return { queue: [], notices: [noticeOfRefusal(error)], returned: [] };
  }
}

function planReturn(table: EditedTable, rows: readonly Item[]): DiscardPlan {
  const writes = [...new Set(rows.flatMap(row => table.waitingWriteOf(row) ?? []))];
  const returning = writes.flatMap(write => {
    const change = write.replaces;
    return change ? [{ change, deletion: write }] : [];
  });
  const others = returning.flatMap(({ change }) => keysOfWrite(change)).map(key => table.waitingWriteOf(key));
  if (others.some(other => other && !writes.includes(other))) {
    throw refuse('Another change of the item with this key is waiting. Save or discard it first.');
  }
  const ids = writes.map(({ id }) => id);
  return {
    queue: [{ type: 'DISCARD_MANY', ids, returning: returning.map(({ change }) => change) }],
    notices: [],
    returned: returning.flatMap(({ change, deletion }) => {
      const stored = table.source.complete && table.fetchedItem(keysOfWrite(deletion)[0]!);
      return stored ? [[changedKeys(change)[0]!, stored] as const] : [];
    }),
  };
}
