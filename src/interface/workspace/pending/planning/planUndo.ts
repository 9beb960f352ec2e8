import { type Item, normalizeItem, ownMember } from '../../../../shared/values';
import type { ItemOperationsAction, WriteOptions } from '../../../app/operations';
import { isUndoable } from '../../history/useItemHistory';
import type { ItemHistoryEntry } from '../../types';
import { diffAttributes } from '../../updates/diffAttributes';
import { EditedTable } from './EditedTable';
import { type ExpectedAttribute, guardInsert, guardWith } from './guards';
import { noticeOfRefusal, type PendingState, refuse, type WritePlan } from './WritePlan';

export interface Undo {
  /** For the write that may come of it. */
  id: string;
  entry: ItemHistoryEntry;
  /** Whatever the item looks like now. */
  force: boolean;
}

/** Decides which write puts an item back as it was before a change. It is sent at once. */
export function planUndo(state: PendingState, undo: Undo): WritePlan {
  try {
    return planInverseWrite(state, undo);
  } catch (error) {
    return { id: '', queue: [], rows: [], notices: [noticeOfRefusal(error)] };
  }
}

function planInverseWrite(state: PendingState, { id, entry, force }: Undo): WritePlan {
  if (!state.tab?.schema) throw refuse('Open the table first so its key schema is known, then undo.', 'error');
  if (!isUndoable(entry) || Object.keys(entry.key).length === 0) {
    throw refuse('This history entry cannot be undone.', 'error');
  }
  const table = new EditedTable(state);
  // While a write of the item is on its way, nobody knows which of the two would come last.
  table.writeOf(entry.key);

  const guard = force ? {} : guardOfEntry(entry, table);
  const options: WriteOptions = { ...guard, source: 'undo', undoOf: entry.id, undoForce: force };
  const { tablePath } = state;
  const write: ItemOperationsAction = entry.before
    ? { type: 'EXECUTE_IMMEDIATELY', tablePath, id, operationType: 'PUT', params: imageBefore(entry.before), options }
    : { type: 'EXECUTE_IMMEDIATELY', tablePath, id, operationType: 'DELETE', params: entry.key, options };
  return { id, queue: [write], rows: [], notices: [], ...(!force && entry.after && { origin: entry.after }) };
}

function imageBefore(before: Item): Item {
  return normalizeItem(before, { stripSorvantaMeta: true });
}

/** Lets the write through only when the item is still as the change left it. */
function guardOfEntry({ before, after, afterUnknown }: ItemHistoryEntry, { partitionKey, keyNames }: EditedTable) {
  if (before && !after && !afterUnknown) return guardInsert([partitionKey]);
  const changedNames = after ? diffAttributes(before, after).map(({ attribute }) => attribute) : [];
  const names = new Set([...changedNames, ...Object.keys(after ?? {})]);
  const expected = [...names]
    .filter(name => !keyNames.includes(name))
    .map((name): ExpectedAttribute => [name, ownMember(after ?? {}, name)]);
  return guardWith(partitionKey, 'u', expected);
}
