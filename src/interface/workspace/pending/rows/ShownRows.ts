import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { type ItemList, ItemsByKey } from '../../../state/tabs';
import { pendingImageOf } from '../pendingImageOf';
import { addedItemOf, changedKeys } from '../queuedWrites';

/** What waits to be saved for a row. */
export interface RowChange {
  state: 'new' | 'changed' | 'deleted';
  write: ItemOperation;
}

/**
 * The rows on the screen: the items as the table holds them, with the writes that wait laid over them. New items stand
 * first, the latest at the top. A row stays the same object as long as its item and its write do, and only the rows
 * that somebody asks for are made.
 */
export class ShownRows implements ItemList {
  readonly length: number;
  readonly #items: ItemList;
  readonly #added: readonly Item[];
  readonly #additions: ReadonlyMap<Item, ItemOperation>;
  readonly #changes: ItemsByKey<ItemOperation> | undefined;

  constructor(items: ItemList, writes: readonly ItemOperation[] = [], keyNames: readonly string[] = []) {
    this.#items = items;
    this.#additions = new Map(
      writes.toReversed().flatMap(write => {
        const item = addedItemOf(write);
        return item ? [[item, write] as const] : [];
      }),
    );
    this.#added = [...this.#additions.keys()];
    const changes = writes.flatMap(write => changedKeys(write).map(key => [key, write] as const));
    this.#changes = changes.length > 0 ? new ItemsByKey(keyNames, changes) : undefined;
    this.length = this.#added.length + items.length;
  }

  at(index: number): Item | undefined {
    const position = index < 0 ? index + this.length : index;
    if (position < this.#added.length) return this.#added[position];
    return this.#shownItem(this.#items.at(position - this.#added.length));
  }

  changeOf(row: Item): RowChange | undefined {
    const addition = this.#additions.get(row);
    if (addition) return { state: 'new', write: addition };
    const write = this.#changes?.get(row);
    return write && { state: write.operationType === 'DELETE' || write.keyChange ? 'deleted' : 'changed', write };
  }

  slice(start?: number, end?: number): Item[] {
    return [...this].slice(start, end);
  }

  *[Symbol.iterator](): Iterator<Item> {
    yield* this.#added;
    for (const item of this.#items) yield this.#shownItem(item);
  }

  #shownItem<T extends Item | undefined>(item: T): T | Item {
    const write = item && this.#changes?.get(item);
    return write && !write.keyChange ? pendingImageOf(write, item) : item;
  }
}
