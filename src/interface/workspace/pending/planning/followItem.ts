import type { OpenedItem } from '../../../../shared/protocol/windows';
import { type Item, keyOfItem, type LosslessValue, normalizeItem, valuesEqual } from '../../../../shared/values';
import { isRecord } from '../../../../shared/values/isRecord';
import type { ItemOperationsState } from '../../../state/operations';
import type { ItemHistoryState } from '../../history/itemHistoryReducer';
import { movedKeyOf } from '../../history/movedKeyOf';
import { addedItemOf, keysOfWrite } from '../queuedWrites';
import type { ItemEdit } from './planEdit';

export interface LaterEdit extends Omit<ItemEdit, 'id'> {
  opened: OpenedItem;
}

interface Changes {
  tablePath: string;
  keyNames: readonly string[];
  operations: ItemOperationsState;
  history: ItemHistoryState;
}

/** The edit with the key that its item has by now: the user may have given it another one, or taken one back. */
export function followItem({ opened, ...change }: LaterEdit, changes: Changes): Omit<ItemEdit, 'id'> {
  const edit = { ...change, isWhole: opened.isWhole };
  const { unedited, item } = edit;
  if (!unedited || !isRecord(item)) return edit;
  const key = keyNow(unedited, opened, changes);
  // The item was never stored, and nothing waits for it any more.
  if (!key) return { ...edit, unedited: undefined };
  const hasOldKey = changes.keyNames.every(name => valuesEqual(item[name] as LosslessValue, unedited[name]));
  return { ...edit, unedited: { ...unedited, ...key }, item: hasOldKey ? { ...item, ...key } : item };
}

function keyNow(unedited: Item, { at, addition }: OpenedItem, changes: Changes): Item | undefined {
  const { tablePath, keyNames, history } = changes;
  const key = addition ? keyOfAddition(addition, changes) : keyOfItem(unedited, keyNames);
  return key && (movedKeyOf({ ...unedited, ...key }, { tablePath, keyNames, at }, history) ?? key);
}

function keyOfAddition({ id, oldKey }: NonNullable<OpenedItem['addition']>, changes: Changes): Item | undefined {
  const { enqueued, completed } = changes.operations;
  const write = enqueued.find(each => each.id === id) ?? completed.find(each => each.id === id);
  if (write) return keyOfItem(addedItemOf(write) ?? keysOfWrite(write)[0]!, changes.keyNames);
  return oldKey === undefined ? undefined : normalizeItem(oldKey);
}
