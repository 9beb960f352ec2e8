import { ownMember } from './maps';
import type { Item } from './types';

/** The key of an item, in the order of the names; a key attribute that the item lacks is left out. */
export function keyOfItem(item: Item, keyNames: readonly string[]): Item {
  return Object.fromEntries(
    keyNames.flatMap(name => {
      const value = ownMember(item, name);
      return value === undefined ? [] : [[name, value] as const];
    }),
  );
}
