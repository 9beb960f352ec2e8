import { countOf } from '../../../../shared/text/countOf';
import { type Item, keyFingerprint, keyOfItem, ownMember } from '../../../../shared/values';
import type { NewWrite, WriteOptions } from '../../../state/operations';
import { formatKeyText } from '../../history/entryTexts';
import { isUndoable } from '../../history/useItemHistory';
import type { ItemHistoryEntry } from '../../types';
import { diffAttributes } from '../../updates/diffAttributes';
import { EditedTable } from './EditedTable';
import { type ExpectedAttribute, guardInsert, guardWith } from './guards';
import type { KnownItems } from './KnownItems';
import { transferChanges } from './transferChanges';
import { BRING_BACK, type UndoRefusal } from './UndoRefusal';
import { type Notice, noticeOfRefusal, type PendingState, refuse, type WritePlan } from './WritePlan';
import { isPossible, moveItem, updateItem, type WriteForm } from './writeForms';

/** No item has an attribute of this name. */
const NAME_OF_NOTHING = 'sorvanta:nothing';

/** Stands for the keys of all items of which a notice speaks: the history may be closed by now. */
const ITEMS = '{items}';

const NOT_UNDOABLE = 'This history entry cannot be undone.';
const MOVED_ON = `The item (${ITEMS}) has got another key since. To undo this change is to undo that one, too.`;
const MOVED_BACK = `The item (${ITEMS}) has its former key again since, so its key stays.`;
const UNDO_FIRST = `Items of this change (${ITEMS}) were changed again since. Undo that first.`;
const IS_BACK = `The deleted item (${ITEMS}) is back already, under another key.`;
const NOTHING_LEFT = `The item that this change added (${ITEMS}) was deleted since, so there is nothing to take back.`;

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
  /** Why the change can only be taken back by force. */
  refusal?: UndoRefusal;
}

/** Decides which writes put items of a table back as they were before changes, one after the other. */
export function planUndos(state: PendingState, undos: readonly Undo[], items: KnownItems): UndoPlan[] {
  const table = state.tab?.schema && new EditedTable(state);
  const plans = undos.map((undo): UndoPlan => {
    try {
      const plan = planInverseWrite(table, undo, items);
      if (plan.write) items.undo(undo.entry);
      return plan;
    } catch (error) {
      return { id: '', notices: [noticeOfRefusal(error)] };
    }
  });
  return withItemNames(plans, undos);
}

/** Notices that are alike are told once, for all their items. */
function withItemNames(plans: readonly UndoPlan[], undos: readonly Undo[]): UndoPlan[] {
  const keys = new Map<string, Item[]>();
  for (const [index, { notices }] of plans.entries()) {
    const { key } = undos[index]!.entry;
    for (const { text } of notices) keys.get(text)?.push(key) ?? keys.set(text, [key]);
  }
  const named = (text: string) => text.replace(ITEMS, () => keysText(keys.get(text) ?? []));
  return plans.map(plan => ({ ...plan, notices: plan.notices.map(each => ({ ...each, text: named(each.text) })) }));
}

function keysText([first = {}, ...others]: readonly Item[]): string {
  return `${formatKeyText(first)}${others.length > 0 ? ` and ${countOf(others.length, 'other')}` : ''}`;
}

function planInverseWrite(table: EditedTable | undefined, undo: Undo, items: KnownItems): UndoPlan {
  const { id, entry, force } = undo;
  if (!table) throw refuse('Open the table first so its key schema is known, then undo.', 'error');
  const [changed, went] = items.halvesOf(entry);
  const { key, isHere } = items.itemOf(entry);
  const isDeletion = !went && !changed.after && !changed.afterUnknown;
  const isLost = !isHere && !isDeletion;
  if (!isUndoable(entry) || Object.keys(entry.key).length === 0) throw refuse(NOT_UNDOABLE, 'error');
  if (!items.isWhereItWas(entry)) throw refuse(UNDO_FIRST);
  if (isLost && !(went ?? changed).before) throw refuse(NOTHING_LEFT);
  if (isDeletion && isHere) throw refuse(IS_BACK);
  if (isLost && !force) {
    const reason = `The item that had ${formatKeyText(key)} was deleted since, so nothing was written.`;
    return { id: '', notices: [], refusal: { reason, byForce: BRING_BACK } };
  }
  // By force it does what the last attempt has announced.
  const { isItemGone = false, isKeyTaken = false } = entry;
  const how = { force, isGone: force && (isLost || isItemGone), isKeyTaken };
  const { tablePath, tab } = table.state;
  const atLastKey = isDeletion ? changed : atKey(changed, key);
  const known = items.lastImageOf(entry);
  // What the user has changed or undone since in the rest of the item is no obstacle.
  const isUntouched = !force && holds(known, atKey({ ...changed, before: (went ?? changed).before }, key));
  const last = isUntouched || (force && (went || how.isGone)) ? known : undefined;
  const change = {
    ...atLastKey,
    ...(isUntouched && { after: known }),
    ...(!went && { before: withLaterChanges(atLastKey, last) }),
  };
  // While a write of the item is on its way, nobody knows which of the two would come last.
  for (const each of [change, went]) if (each) table.writeOf(each.key);

  const former = went && withLaterChanges({ before: went.before, after: changed.after }, last);
  const form = went ? moveBack(table, change, { ...went, before: former }, how) : changeBack(table, change, how);
  // By force it goes where the table is now.
  const place = (force ? tab : entry)?.place;
  const options: WriteOptions = { ...form.options, place, source: 'undo', undoOf: entry.id, undoForce: force };
  const write: NewWrite = { tablePath, id, ...form, options };
  // Nothing is left of an item that comes back.
  const item = how.isGone && form.operationType === 'PUT' ? undefined : change.after;
  return {
    id,
    write,
    notices: went ? newerMoveOf(key, changed, went) : [],
    ...(item && { origin: { item, whole: item, unseen: items.newerValuesTaken(entry) } }),
  };
}

/** What has become of the key since the change that gave the item another one. */
function newerMoveOf(key: Item, came: ItemHistoryEntry, went: ItemHistoryEntry): Notice[] {
  const now = keyFingerprint(key);
  if (now === keyFingerprint(came.key)) return [];
  return [{ kind: 'info', text: now === keyFingerprint(went.key) ? MOVED_BACK : MOVED_ON }];
}

/** The change as if its item had always had the key. */
function atKey(entry: ItemHistoryEntry, key: Item): ItemHistoryEntry {
  const { before, after } = entry;
  return { ...entry, key, before: before && { ...before, ...key }, after: after && { ...after, ...key } };
}

/** Whether all that a change has made of an item is in this image of it. */
function holds(image: Item | undefined, { before, after }: Pick<ItemHistoryEntry, 'before' | 'after'>): boolean {
  if (!image || !before || !after) return false;
  return diffAttributes(image, transferChanges({ from: before, to: after, onto: image }).item).length === 0;
}

/** What an item gets back: all that it had last, but for the change. */
function withLaterChanges(
  { before, after }: Pick<ItemHistoryEntry, 'before' | 'after'>,
  last: Item | undefined,
): Item | undefined {
  return last && before && after ? transferChanges({ from: after, to: before, onto: last }).item : before;
}

interface UndoOptions {
  force: boolean;
  /** The item is not in the table any more, and the undo by force brings it back. */
  isGone: boolean;
  /** The user knows that another item must give way to one that comes back. */
  isKeyTaken: boolean;
}

/** Gives an item its former key again. One that had to give way to it comes back, and one that came back gives way. */
function moveBack(table: EditedTable, came: ItemHistoryEntry, went: ItemHistoryEntry, options: UndoOptions): WriteForm {
  const { force, isGone, isKeyTaken } = options;
  const { before: successor, after: moved } = came;
  const { before: former, after: replaced } = went;
  if (!moved || !former) throw refuse(NOT_UNDOABLE, 'error');
  if (isGone && !successor) return bringBack(table, went, isKeyTaken);
  const key = keyOfItem(former, table.keyNames);
  // It may have its former key again, so that only the rest is left to take back.
  if (keyFingerprint(key) === keyFingerprint(keyOfItem(moved, table.keyNames))) {
    if (diffAttributes(moved, former).length === 0) throw refuse(MOVED_BACK, 'info');
    return changeBack(table, { ...came, key, before: former, after: moved }, options);
  }
  return moveItem(table, moved, former, { isForced: force, replaced, successor });
}

/** An edited item gets just the edited attributes back: what others have written in the rest stays, also by force. */
function changeBack(table: EditedTable, entry: ItemHistoryEntry, options: UndoOptions): WriteForm {
  const { force, isGone, isKeyTaken } = options;
  const { before, after, afterUnknown } = entry;
  const { partitionKey, keyNames } = table;
  if (!after && !afterUnknown) return bringBack(table, entry, force);
  if (force && !before) return restoreItem(entry);
  if (isGone) return bringBack(table, entry, isKeyTaken);

  const expected = force ? [] : attributesAfter(entry, keyNames);
  const update = before && after && updateItem(table, withDifference(after, before), before, expected);
  if (update && isPossible(update)) return update;
  return { ...restoreItem(entry), options: guardWith(partitionKey, 'u', expected) };
}

/** Adds a deleted item again, in the place of another one only when it must. */
function bringBack({ keyNames }: EditedTable, entry: ItemHistoryEntry, isForced: boolean): WriteForm {
  return { ...restoreItem(entry), options: isForced ? {} : guardInsert(keyNames) };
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
