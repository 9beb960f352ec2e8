import { attributeValuesEqual, type Item, ownMember } from '../../../../shared/values';

/** Fewer may be the work of somebody who corrects the item. */
const LEAST_CHANGES = 3;

/**
 * Whether most of what was known of an item is different now: somebody may have moved it away and put another one in its
 * place. Both must be whole.
 */
export function isOtherItem(known: Item, now: Item, keyNames: readonly string[]): boolean {
  const names = Object.keys(known).filter(name => !keyNames.includes(name));
  const changed = names.filter(name => !attributeValuesEqual(known[name], ownMember(now, name)));
  return changed.length >= LEAST_CHANGES && changed.length * 2 > names.length;
}
