import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { OpenedItem } from '../../../../shared/protocol/windows';
import {
  type Item,
  keyFingerprint,
  keyOfItem,
  type LosslessValue,
  normalizeItem,
  valuesEqual,
} from '../../../../shared/values';
import { isRecord } from '../../../../shared/values/isRecord';
import type { ItemOperationsState } from '../../../state/operations';
import type { ItemHistoryState } from '../../history/itemHistoryReducer';
import { historyEntryId } from '../../history/otherHalfOf';
import { type KeyMove, latestKeyOf } from '../keyMoves';
import { addedItemOf, keysOfWrite } from '../queuedWrites';
import { isOtherItem } from './isOtherItem';
import { KnownItems } from './KnownItems';
import type { ItemEdit } from './planEdit';
import { withAttributesOf } from './transferChanges';
import { refuse } from './WritePlan';

export interface LaterEdit extends Omit<ItemEdit, 'id'> {
  opened: OpenedItem;
}

interface Changes {
  tablePath: string;
  keyNames: readonly string[];
  operations: ItemOperationsState;
  history: ItemHistoryState;
  keyMoves: readonly KeyMove[];
}

/**
 * The edit with the key that its item has by now: the user may have given it another one, or taken one back. Refuses it
 * when it would change another item.
 */
export function followItem({ opened, ...change }: LaterEdit, changes: Changes): Omit<ItemEdit, 'id'> {
  const edit = { ...change, isWhole: opened.isWhole, addedBy: opened.addition?.id };
  const { unedited, item } = edit;
  if (!unedited || !isRecord(item)) return edit;
  const key = keyNow(unedited, opened, changes);
  // The item was never stored, and nothing waits for it any more.
  if (!key) return { ...edit, unedited: undefined };
  // Of a key with two parts, the user may have changed one here and the other elsewhere.
  const left = changes.keyNames.filter(name => valuesEqual(item[name] as LosslessValue, unedited[name]));
  // A change that waited then may be gone by now.
  const stored = { ...withAttributesOf({}, unedited, opened.changedNames ?? []), ...key };
  return {
    ...edit,
    unedited: { ...unedited, ...key },
    latest: withOwnWrites(stored, opened, changes),
    item: { ...item, ...keyOfItem(key, left) },
  };
}

/** The item as the user has saved it since it was opened. What was saved to another one that has got its key is left out. */
function withOwnWrites(item: Item, { at }: OpenedItem, { tablePath, keyNames, history }: Changes): Item {
  const identity = keyFingerprint(keyOfItem(item, keyNames));
  const writes = (history.entries[tablePath] ?? []).filter(
    entry => entry.at >= at && keyFingerprint(entry.key) === identity,
  );
  return writes.reduceRight(
    (known, { before, after }) => (after && !isOtherItem({ keyNames }, known, before ?? after) ? after : known),
    item,
  );
}

function keyNow(unedited: Item, { at, addition }: OpenedItem, changes: Changes): Item | undefined {
  const { tablePath, keyNames, keyMoves, operations, history } = changes;
  const keyOfWrite = (write: ItemOperation) => keyOfItem(addedItemOf(write) ?? keysOfWrite(write)[0]!, keyNames);
  const isAddition = ({ id }: ItemOperation) => id === addition?.id;
  const waiting = operations.enqueued.find(isAddition);
  // Whatever else is known of its key is about an item that had it before.
  if (waiting) return keyOfWrite(waiting);
  const entries = history.entries[tablePath] ?? [];
  const items = new KnownItems(entries);
  // The page may have been loaded anew since it was saved.
  const saved = addition && entries.find(({ id }) => id === historyEntryId(addition.id));
  const completed = operations.completed.find(isAddition);
  const start = completed ? keyOfWrite(completed) : addition ? addition.oldKey : keyOfItem(unedited, keyNames);
  const key = saved?.key ?? (start === undefined ? undefined : normalizeItem(start));
  if (!key) return undefined;
  const item = saved ? items.itemOf(saved) : items.itemAt(key, at);
  if (item && !item.isHere && items.hasItem(item.key)) {
    throw refuse('This item was deleted since you opened it, and another one has its key now, so nothing was queued.');
  }
  // The history may have been cleared.
  return item?.key ?? latestKeyOf(key, { tablePath, at }, keyMoves);
}
