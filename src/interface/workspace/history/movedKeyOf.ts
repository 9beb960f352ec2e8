import { attributeValuesEqual, type Item, keyFingerprint, ownMember } from '../../../shared/values';
import type { ItemHistoryState } from './itemHistoryReducer';
import { keyOf } from './keyOf';
import { otherHalfOf } from './otherHalfOf';

interface Place {
  tablePath: string;
  keyNames: readonly string[];
}

/** The key that an item has now when the user has given it another one since it was read; otherwise nothing. */
export function movedKeyOf(item: Item, { tablePath, keyNames }: Place, state: ItemHistoryState): Item | undefined {
  const identity = keyFingerprint(keyOf(item, keyNames));
  const latest = state.entries[tablePath]?.find(({ key }) => keyFingerprint(key) === identity);
  const { before } = latest ?? {};
  // Somebody else may have put another item in its old place.
  const isSame =
    before && Object.entries(item).every(([name, value]) => attributeValuesEqual(ownMember(before, name), value));
  const moved = isSame && latest?.operationType === 'DELETE' && otherHalfOf(latest, state);
  if (!moved) return undefined;
  return movedKeyOf({ ...item, ...moved.key }, { tablePath, keyNames }, state) ?? moved.key;
}
