import { type Item, keyFingerprint, keyOfItem, ownMember } from '../../../../shared/values';
import type { NewWrite, WriteOptions } from '../../../state/operations';
import { inOrder } from '../../history/otherHalfOf';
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
    try {
      const plan = planInverseWrite(table, undo, keys);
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

/** The two halves of a changed key as of now. Both images of one of them are of different items. */
function halvesAtLatestKeys(halves: readonly [ItemHistoryEntry, ItemHistoryEntry], keys: ItemKeys) {
  const isAtKey = (half: ItemHistoryEntry) => keyFingerprint(keys.latestKeyOf(half)) === keyFingerprint(half.key);
  if (!halves.every(half => !half.before || !half.after || isAtKey(half))) {
    throw refuse('An item of this change got another key since. Undo that first.');
  }
  return halves.map(half => atLatestKey(half, keys));
}

function planInverseWrite(
  table: EditedTable | undefined,
  { id, entry, otherHalf, force }: Undo,
  keys: ItemKeys,
): UndoPlan {
  if (!table) throw refuse('Open the table first so its key schema is known, then undo.', 'error');
  if (!isUndoable(entry) || Object.keys(entry.key).length === 0) {
    throw refuse('This history entry cannot be undone.', 'error');
  }
  const halves = otherHalf ? halvesAtLatestKeys(inOrder(entry, otherHalf), keys) : [atLatestKey(entry, keys)];
  // While a write of the item is on its way, nobody knows which of the two would come last.
  for (const { key } of halves) table.writeOf(key);

  const [changed, went] = halves as [ItemHistoryEntry, ItemHistoryEntry?];
  const { tablePath } = table.state;
  const form = went ? moveBack(table, changed, went, force) : changeBack(table, changed, force);
  const options: WriteOptions = { ...form.options, source: 'undo', undoOf: entry.id, undoForce: force };
  const write: NewWrite = { tablePath, id, ...form, options };
  const item = changed.after;
  return { id, write, notices: [], ...(item && { origin: { item, whole: item } }) };
}

/** Gives an item its former key again. One that had to give way to it comes back, and one that came back gives way. */
function moveBack(table: EditedTable, came: ItemHistoryEntry, went: ItemHistoryEntry, force: boolean): WriteForm {
  const { before: successor, after: moved } = came;
  const { before: former, after: replaced } = went;
  if (!moved || !former) throw refuse('This history entry cannot be undone.', 'error');
  const key = keyOfItem(former, table.keyNames);
  // It may have its former key again, so that only the rest is left to take back.
  if (keyFingerprint(key) === keyFingerprint(keyOfItem(moved, table.keyNames))) {
    return changeBack(table, { ...came, key, before: former, after: moved }, force);
  }
  const isGone = came.isItemGone || went.isItemGone;
  if (force && isGone && !successor) return { ...restoreItem(went), options: guardInsert(table.keyNames) };
  return moveItem(table, moved, former, { isForced: force, replaced, successor });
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
