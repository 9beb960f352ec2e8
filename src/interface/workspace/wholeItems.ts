import type { Item } from '../../shared/values';

const wholeItems = new WeakSet<Item>();

/** To be called for an item of which everything is known, although the rows beside it hold only some attributes. */
export function rememberWhole(item: Item): void {
  wholeItems.add(item);
}

/** Whether an attribute that this very object lacks is none of the item. */
export function isKnownWhole(item: Item): boolean {
  return wholeItems.has(item);
}
