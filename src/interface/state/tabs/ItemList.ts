import type { Item } from '../../../shared/values';

/** Items in their order. Every array of items is one; `[...items]` makes an array of any. */
export interface ItemList extends Iterable<Item> {
  readonly length: number;
  at(index: number): Item | undefined;
  slice(start?: number, end?: number): Item[];
  /** Whether an earlier list is the beginning of this one, as far as that is known without a look at the items. */
  continues?(earlier: ItemList): boolean;
}

/** The items with the page behind them. It costs the same however many there are, and leaves the old list as it was. */
export function appendItems(items: ItemList, page: readonly Item[]): ItemList {
  const storage = items instanceof GrowingItems ? items.storageToContinue() : [...items];
  for (const item of page) storage.push(item);
  return new GrowingItems(storage);
}

/** Shares its storage with the lists that continue it and shows the part that was there when it was made. */
class GrowingItems implements ItemList {
  readonly length: number;
  readonly #storage: Item[];

  constructor(storage: Item[]) {
    this.#storage = storage;
    this.length = storage.length;
  }

  at(index: number): Item | undefined {
    const position = index < 0 ? index + this.length : index;
    return position < this.length ? this.#storage[position] : undefined;
  }

  slice(start?: number, end?: number): Item[] {
    return this.storageToContinue().slice(start, end);
  }

  continues(earlier: ItemList): boolean {
    return earlier instanceof GrowingItems && earlier.#storage === this.#storage && earlier.length <= this.length;
  }

  *[Symbol.iterator](): Iterator<Item> {
    for (let index = 0; index < this.length; index++) yield this.#storage[index]!;
  }

  /** A copy when another list has continued this one already. */
  storageToContinue(): Item[] {
    return this.#storage.length === this.length ? this.#storage : this.#storage.slice(0, this.length);
  }
}
