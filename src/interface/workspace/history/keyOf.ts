import type { Item } from '../../../shared/values';

/** The key of an item; a key attribute that the item lacks is left out. */
export function keyOf(item: Item, keyNames: readonly string[]): Item {
  return Object.fromEntries(
    keyNames.flatMap(name => (Object.hasOwn(item, name) && item[name] !== undefined ? [[name, item[name]]] : [])),
  );
}
