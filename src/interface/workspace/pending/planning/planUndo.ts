import { type Item, keyFingerprint, keyOfItem, ownMember } from '../../../../shared/values';
import type { NewWrite, WriteOptions } from '../../../state/operations';
import { isUndoable } from '../../history/useItemHistory';
import type { ItemHistoryEntry } from '../../types';
import { diffAttributes } from '../../updates/diffAttributes';
import { EditedTable } from './EditedTable';
import { type ExpectedAttribute, guardInsert, guardWith } from './guards';
import type { ItemKeys } from './ItemKeys';
import { type Notice, noticeOfRefusal, type PendingState, refuse, type WritePlan } from './WritePlan';
import { isPossible, moveItem, updateItem, type WriteForm } from './writeForms';

/** No item has an attribute of this name. */
const NAME_OF_NOTHING = 'sorvanta:nothing';

export interface Undo {
  /** For the write that may come of it. */
  id: string;
  entry: ItemHistoryEntry;
  /** The change beside it, when an item got another key: one without the other would double or remove the item. */
  otherHalf?: ItemHistoryEntry | undefined;
  /** Whatever the item looks like now. */
  force: boolean;
}

/** A write that is to be sent without waiting for a save. */
export interface UndoPlan extends Pick<WritePlan, 'id' | 'origin'> {
  /** Absent when the undo is refused. */
  write?: NewWrite;
  notices: Notice[];
}

/** Decides which writes put items of a table back as they were before changes, one after the other. */
export function planUndos(state: PendingState, undos: readonly Undo[], keys: ItemKeys): UndoPlan[] {
  const table = state.tab?.schema && new EditedTable(state);
  return undos.map(undo => {
    const entry = atLatestKey(undo.entry, keys);
    const otherHalf = undo.otherHalf && atLatestKey(undo.otherHalf, keys);
    try {
      const plan = planInverseWrite(table, { ...undo, entry, otherHalf });
      keys.undo(undo.entry, undo.otherHalf);
      return plan;
    } catch (error) {
      return { id: '', notices: [noticeOfRefusal(error)] };
    }
  });
}

/** The change as if its item had always had the key that it has now. What was deleted comes back where it was. */
function atLatestKey(entry: ItemHistoryEntry, keys: ItemKeys): ItemHistoryEntry {
  const { before, after, afterUnknown } = entry;
  if (!after && !afterUnknown) return entry;
  const key = keys.latestKeyOf(entry);
  return { ...entry, key, before: before && { ...before, ...key }, after: after && { ...after, ...key } };
}

function planInverseWrite(table: EditedTable | undefined, { id, entry, otherHalf, force }: Undo): UndoPlan {
  if (!table) throw refuse('Open the table first so its key schema is known, then undo.', 'error');
  if (!isUndoable(entry) || Object.keys(entry.key).length === 0) {
    throw refuse('This history entry cannot be undone.', 'error');
  }
  // While a write of the item is on its way, nobody knows which of the two would come last.
  table.writeOf(entry.key);
  if (otherHalf) table.writeOf(otherHalf.key);

  const { tablePath } = table.state;
  const form = otherHalf ? moveBack(table, [entry, otherHalf], force) : changeBack(table, entry, force);
  const options: WriteOptions = { ...form.options, source: 'undo', undoOf: entry.id, undoForce: force };
  const write: NewWrite = { tablePath, id, ...form, options };
  const item = entry.after ?? otherHalf?.after;
  return { id, write, notices: [], ...(item && { origin: { item, whole: item } }) };
}

/** Gives an item its former key again. */
function moveBack(table: EditedTable, halves: readonly ItemHistoryEntry[], force: boolean): WriteForm {
  const [moved, former] = [halves.find(({ after }) => after)?.after, halves.find(({ before }) => before)?.before];
  if (!moved || !former) throw refuse('This history entry cannot be undone.', 'error');
  const key = keyOfItem(former, table.keyNames);
  // It may have its former key again, so that only the rest is left to take back.
  if (keyFingerprint(key) === keyFingerprint(keyOfItem(moved, table.keyNames))) {
    return changeBack(table, { ...halves[0]!, key, before: former, after: moved }, force);
  }
  return moveItem(table, moved, former, force);
}

/** An edited item gets just the edited attributes back: what others have written in the rest stays, also by force. */
function changeBack(table: EditedTable, entry: ItemHistoryEntry, force: boolean): WriteForm {
  const { before, after, afterUnknown, isItemGone } = entry;
  const { partitionKey, keyNames } = table;
  const isDeletion = !after && !afterUnknown;
  if (force && (!before || isDeletion)) return restoreItem(entry);
  if (isDeletion || (force && isItemGone)) return { ...restoreItem(entry), options: guardInsert([partitionKey]) };

  const expected = force ? [] : attributesAfter(entry, keyNames);
  const update = before && after && updateItem(table, withDifference(after, before), before, expected);
  if (update && isPossible(update)) return update;
  return { ...restoreItem(entry), options: guardWith(partitionKey, 'u', expected) };
}

function restoreItem({ before, key }: ItemHistoryEntry): WriteForm {
  return before ? { operationType: 'PUT', params: before } : { operationType: 'DELETE', params: key };
}

/** An edit may have changed nothing. DynamoDB takes no update that does nothing, but one that removes what is not there. */
function withDifference(after: Item, before: Item): Item {
  return diffAttributes(after, before).length > 0 ? after : { ...after, [NAME_OF_NOTHING]: null };
}

/** The item as the change left it, the changed attributes first; nothing when that is unknown. */
function attributesAfter({ before, after }: ItemHistoryEntry, keyNames: readonly string[]): ExpectedAttribute[] {
  if (!after) return [];
  const changedNames = diffAttributes(before, after).map(({ attribute }) => attribute);
  return [...new Set([...changedNames, ...Object.keys(after)])]
    .filter(name => !keyNames.includes(name))
    .map((name): ExpectedAttribute => [name, ownMember(after, name)]);
}
