import { attributeValuesEqual, type Item, keyFingerprint, keyOfItem, ownMember } from '../../../shared/values';
import type { ItemHistoryState } from './itemHistoryReducer';
import { otherHalfOf } from './otherHalfOf';

interface Reading {
  tablePath: string;
  keyNames: readonly string[];
  /** In milliseconds since 1970. */
  at: number;
}

/** The key that an item has now when the user has given it another one since it was read; otherwise nothing. */
export function movedKeyOf(item: Item, reading: Reading, state: ItemHistoryState): Item | undefined {
  const { tablePath, keyNames, at } = reading;
  const identity = keyFingerprint(keyOfItem(item, keyNames));
  const latest = state.entries[tablePath]?.find(({ key }) => keyFingerprint(key) === identity);
  // An item that has the old key now is another one.
  if (!latest || latest.at < at) return undefined;
  const { before } = latest;
  const isSame =
    before && Object.entries(item).every(([name, value]) => attributeValuesEqual(ownMember(before, name), value));
  const moved = isSame && latest.operationType === 'DELETE' && otherHalfOf(latest, state);
  if (!moved) return undefined;
  return movedKeyOf({ ...item, ...moved.key }, reading, state) ?? moved.key;
}
