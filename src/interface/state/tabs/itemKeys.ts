import { type Item, type LosslessValue, valueIdentity, valuesEqual } from '../../../shared/values';
import { keyAttributeNames } from './attributeNames';
import type { TabRecord } from './types';

/** The loaded item with the key, which may stand in a whole item. */
export function findLoadedItem({ schema, data }: Pick<TabRecord, 'schema' | 'data'>, key: Item): Item | undefined {
  const keyNames = keyAttributeNames(schema);
  if (keyNames.length === 0) return undefined;
  for (const item of data?.Items ?? []) {
    if (keyNames.every(name => valuesEqual(item[name], key[name]))) return item;
  }
  return undefined;
}

/** The same for any number of keys, going through the items of the tab only once. */
export function findLoadedItems(
  { schema, data }: Pick<TabRecord, 'schema' | 'data'>,
  keys: Iterable<Item>,
): ItemsByKey<Item> {
  const keyNames = keyAttributeNames(schema);
  const meant = ItemsByKey.of(keyNames, keys);
  return ItemsByKey.of(
    keyNames,
    Array.from(data?.Items ?? []).filter(item => meant.get(item)),
  );
}

/** Finds what belongs to an item by its key, among any number. An item that lacks a key attribute has nothing. */
export class ItemsByKey<T> {
  readonly #partitionKey: string;
  readonly #sortKey: string | undefined;
  readonly #partitions = new Map<LosslessValue | undefined, Map<LosslessValue, T>>();

  /** Each entry has a key, or a whole item with that key; of equal keys the last one counts. */
  constructor([partitionKey = '', sortKey]: readonly string[], entries: Iterable<readonly [key: Item, value: T]>) {
    this.#partitionKey = partitionKey;
    this.#sortKey = sortKey;
    for (const [item, value] of entries) this.#add(item, value);
  }

  /** Finds the items themselves. */
  static of(keyNames: readonly string[], items: Iterable<Item>): ItemsByKey<Item> {
    return new ItemsByKey(
      keyNames,
      Array.from(items, item => [item, item]),
    );
  }

  get(item: Item): T | undefined {
    const partition = this.#partitions.get(comparable(item[this.#partitionKey]));
    const sort = partition && this.#sortOf(item);
    return sort === undefined ? undefined : partition?.get(sort);
  }

  #add(item: Item, value: T): void {
    const key = comparable(item[this.#partitionKey]);
    const sort = this.#sortOf(item);
    if (key === undefined || sort === undefined) return;
    const partition = this.#partitions.get(key);
    if (partition) partition.set(sort, value);
    else this.#partitions.set(key, new Map([[sort, value]]));
  }

  #sortOf(item: Item): LosslessValue | undefined {
    return this.#sortKey === undefined ? null : comparable(item[this.#sortKey]);
  }
}

/** Texts and numbers are compared as they are, everything else by a text. */
function comparable(value: LosslessValue | undefined): LosslessValue | undefined {
  return typeof value === 'object' && value !== null ? valueIdentity(value) : value;
}
