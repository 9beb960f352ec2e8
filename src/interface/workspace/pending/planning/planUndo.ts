import { type Item, normalizeItem, ownMember } from '../../../../shared/values';
import type { NewWrite, WriteOptions } from '../../../state/operations';
import { isUndoable } from '../../history/useItemHistory';
import type { ItemHistoryEntry } from '../../types';
import { diffAttributes } from '../../updates/diffAttributes';
import { EditedTable } from './EditedTable';
import { type ExpectedAttribute, guardInsert, guardWith } from './guards';
import { type Notice, noticeOfRefusal, type PendingState, refuse, type WritePlan } from './WritePlan';

export interface Undo {
  /** For the write that may come of it. */
  id: string;
  entry: ItemHistoryEntry;
  /** Whatever the item looks like now. */
  force: boolean;
}

/** A write that is to be sent without waiting for a save. */
export interface UndoPlan extends Pick<WritePlan, 'id' | 'origin'> {
  /** Absent when the undo is refused. */
  write?: NewWrite;
  notices: Notice[];
}

/** Decides which writes put items of a table back as they were before changes. */
export function planUndos(state: PendingState, undos: readonly Undo[]): UndoPlan[] {
  const table = state.tab?.schema && new EditedTable(state);
  return undos.map(undo => {
    try {
      return planInverseWrite(table, undo);
    } catch (error) {
      return { id: '', notices: [noticeOfRefusal(error)] };
    }
  });
}

function planInverseWrite(table: EditedTable | undefined, { id, entry, force }: Undo): UndoPlan {
  if (!table) throw refuse('Open the table first so its key schema is known, then undo.', 'error');
  if (!isUndoable(entry) || Object.keys(entry.key).length === 0) {
    throw refuse('This history entry cannot be undone.', 'error');
  }
  // While a write of the item is on its way, nobody knows which of the two would come last.
  table.writeOf(entry.key);

  const guard = force ? {} : guardOfEntry(entry, table);
  const options: WriteOptions = { ...guard, source: 'undo', undoOf: entry.id, undoForce: force };
  const { tablePath } = table.state;
  const write: NewWrite = entry.before
    ? { tablePath, id, operationType: 'PUT', params: imageBefore(entry.before), options }
    : { tablePath, id, operationType: 'DELETE', params: entry.key, options };
  return { id, write, notices: [], ...(!force && entry.after && { origin: entry.after }) };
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
