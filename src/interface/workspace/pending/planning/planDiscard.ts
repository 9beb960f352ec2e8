import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { diffAttributes } from '../../updates/diffAttributes';
import { pendingImageOf } from '../pendingImageOf';
import { changedKeys, keysOfWrite } from '../queuedWrites';
import { EditedTable } from './EditedTable';
import { namesText } from './findEditedItem';
import { type Notice, noticeOfRefusal, type PendingState, type WritePlan } from './WritePlan';

export interface DiscardPlan extends Pick<WritePlan, 'queue' | 'notices'> {
  /** An item whose earlier change waits again, with the key that it had then, as it is loaded now. */
  returned?: readonly [key: Item, stored: Item] | undefined;
}

/** Decides how a row goes back to what was fetched. One that was to be deleted has its earlier change again. */
export function planDiscard(state: PendingState, row: Item): DiscardPlan {
  try {
    return planReturn(new EditedTable(state), row);
  } catch (error) {
    return { queue: [], notices: [noticeOfRefusal(error)] };
  }
}

/** Whoever takes back a slip may have changed more of the item before. */
function noticesOf(write: ItemOperation, { origins }: PendingState): Notice[] {
  if (write.isInsert) return [{ kind: 'info', text: 'The new item was discarded.' }];
  const seen = origins.get(write.id)?.item;
  if (!seen || write.operationType !== 'UPDATE') return [];
  const names = diffAttributes(seen, pendingImageOf(write, seen)).map(({ attribute }) => attribute);
  return names.length > 1
    ? [{ kind: 'info', text: `All changes of the item were discarded: ${namesText(names)}.` }]
    : [];
}

function planReturn(table: EditedTable, row: Item): DiscardPlan {
  const write = table.waitingWriteOf(row);
  if (!write) return { queue: [], notices: [] };
  const change = write.replaces;
  if (!change) return { queue: [{ type: 'DISCARD', id: write.id }], notices: noticesOf(write, table.state) };
  for (const key of keysOfWrite(change)) {
    const other = table.waitingWriteOf(key);
    if (other && other !== write) throw table.refusalOfKey(key, other, 'Save or discard it first.');
  }
  const stored = table.source.complete ? table.fetchedItem(keysOfWrite(write)[0]!) : undefined;
  return {
    queue: [{ type: 'DISCARD_MANY', ids: [write.id], returning: [change] }],
    notices: [],
    returned: stored && [changedKeys(change)[0]!, stored],
  };
}
