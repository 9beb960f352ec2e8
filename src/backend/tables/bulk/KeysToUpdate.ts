import { type Item, keyFingerprint, normalizeItem } from '../../../shared/values';

/** The keys of a table's items, each once, however its numbers are written. */
export class KeysToUpdate {
  readonly #keys = new Map<string, Item>();

  constructor(
    private readonly keyNames: readonly string[],
    /** Told of every record that has no complete key. */
    private readonly onInvalid: (failure: unknown, record: unknown) => void,
  ) {}

  get size(): number {
    return this.#keys.size;
  }

  /** Takes items, or any records that hold a key. */
  add(records: readonly unknown[]): void {
    for (const record of records) {
      try {
        const key = keyOf(Object(record), this.keyNames);
        const identity = keyFingerprint(key);
        if (!this.#keys.has(identity)) this.#keys.set(identity, key);
      } catch (failure) {
        this.onInvalid(failure, record);
      }
    }
  }

  first(count: number): Item[] {
    return [...this.#keys.values()].slice(0, count);
  }
}

function keyOf(record: Item, keyNames: readonly string[]): Item {
  const members = keyNames.map(name => {
    const value = Object.hasOwn(record, name) ? record[name] : undefined;
    if (value !== undefined && value !== null && value !== '') return [name, value];
    throw Object.assign(new Error(`Key attribute "${name}" is missing from the item.`), { code: 'MISSING_KEY' });
  });
  return normalizeItem(Object.fromEntries(members));
}
