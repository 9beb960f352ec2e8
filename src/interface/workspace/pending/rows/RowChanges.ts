import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { Item } from '../../../../shared/values';
import { ItemsByKey } from '../../../state/tabs';
import { isKnownWhole, rememberWhole } from '../../wholeItems';
import { pendingImageOf } from '../pendingImageOf';
import { addedItemOf, changedKeys } from '../queuedWrites';

/** What waits to be saved for a row. */
export interface RowChange {
  state: 'new' | 'changed' | 'deleted';
  write: ItemOperation;
}

/** The writes that wait for the items of a table, by these items. */
export class RowChanges {
  /** New items, the latest first. */
  readonly added: readonly Item[];
  readonly #additions: ReadonlyMap<Item, ItemOperation>;
  readonly #changes: ItemsByKey<ItemOperation> | undefined;

  constructor(writes: readonly ItemOperation[] = [], keyNames: readonly string[] = []) {
    this.#additions = new Map(
      writes.toReversed().flatMap(write => {
        const item = addedItemOf(write);
        return item ? [[item, write] as const] : [];
      }),
    );
    this.added = [...this.#additions.keys()];
    for (const item of this.added) rememberWhole(item);
    const changes = writes.flatMap(write => changedKeys(write).map(key => [key, write] as const));
    this.#changes = changes.length > 0 ? new ItemsByKey(keyNames, changes) : undefined;
  }

  of(row: Item): RowChange | undefined {
    const addition = this.#additions.get(row);
    if (addition) return { state: 'new', write: addition };
    const write = this.#changes?.get(row);
    return write && { state: write.operationType === 'DELETE' || write.keyChange ? 'deleted' : 'changed', write };
  }

  /** The stored item with the write that waits for it. One that is to be deleted keeps its earlier change in sight. */
  applyTo<T extends Item | undefined>(item: T): T | Item {
    const write = item && this.#changes?.get(item);
    const change = write?.replaces ?? write;
    if (!item || !change || change.keyChange) return item;
    const image = pendingImageOf(change, item);
    if (isKnownWhole(item)) rememberWhole(image);
    return image;
  }
}
