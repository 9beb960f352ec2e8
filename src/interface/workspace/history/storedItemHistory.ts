import { isRecord } from '../../utils/storedJson';
import type { ItemHistoryEntry } from '../types';
import { type ItemHistoryState, withoutOldest } from './itemHistoryReducer';

type EntriesByTable = ItemHistoryState['entries'];

const KEY_PREFIX = 'sorvanta.itemHistory:';

/** Characters of all tables together: settings and favourites need room in the same storage. */
const MAX_CHARACTERS = 2_000_000;

export function loadItemHistory(storage: Storage | undefined): EntriesByTable {
  const entries = new Map<string, readonly ItemHistoryEntry[]>();
  try {
    const keys = Array.from({ length: storage?.length ?? 0 }, (_, index) => storage?.key(index) ?? '');
    for (const key of keys.filter(name => name.startsWith(KEY_PREFIX))) {
      const stored = readEntries(storage!, key);
      if (stored.length > 0) entries.set(key.slice(KEY_PREFIX.length), withoutOldest(stored));
    }
  } catch (error) {
    console.warn('Could not load the item history', error);
  }
  return Object.fromEntries(entries);
}

/** A text that cannot be read is removed. */
function readEntries(storage: Storage, key: string): ItemHistoryEntry[] {
  try {
    const stored: unknown = JSON.parse(storage.getItem(key) ?? '');
    return Array.isArray(stored) ? stored.filter(isEntry) : [];
  } catch {
    storage.removeItem(key);
    return [];
  }
}

function isEntry(value: unknown): value is ItemHistoryEntry {
  return isRecord(value) && typeof value.id === 'string' && typeof value.at === 'number' && isRecord(value.key);
}

/** Keeps the stored texts as the history is, as far as they have room. The oldest changes go first, of any table. */
export class StoredItemHistory {
  #stored: Map<string, readonly ItemHistoryEntry[]>;
  readonly #texts = new WeakMap<ItemHistoryEntry, string>();

  constructor(
    private readonly storage: Storage,
    loaded: EntriesByTable,
  ) {
    this.#stored = this.#selectNewest(loaded);
  }

  store(entriesByTable: EntriesByTable): void {
    const before = this.#stored;
    this.#stored = this.#selectNewest(entriesByTable);
    for (const tablePath of new Set([...before.keys(), ...this.#stored.keys()])) {
      const entries = this.#stored.get(tablePath) ?? [];
      if (!haveSameElements(entries, before.get(tablePath) ?? [])) this.#write(KEY_PREFIX + tablePath, entries);
    }
  }

  #write(key: string, entries: readonly ItemHistoryEntry[]): void {
    try {
      if (entries.length === 0) this.storage.removeItem(key);
      else this.storage.setItem(key, `[${entries.map(entry => this.#textOf(entry)).join(',')}]`);
    } catch (error) {
      console.warn('Could not persist the item history', error);
    }
  }

  /** Leaves out entries that are larger than all the room there is. */
  #selectNewest(entriesByTable: EntriesByTable): Map<string, readonly ItemHistoryEntry[]> {
    const selected = new Set<ItemHistoryEntry>();
    let characters = 0;
    for (const entry of Object.values(entriesByTable)
      .flat()
      .toSorted((a, b) => b.at - a.at)) {
      const length = this.#textOf(entry).length + 1;
      if (length > MAX_CHARACTERS) continue;
      characters += length;
      if (characters > MAX_CHARACTERS) break;
      selected.add(entry);
    }
    return new Map(
      Object.entries(entriesByTable).map(([path, entries]) => [path, entries.filter(entry => selected.has(entry))]),
    );
  }

  #textOf(entry: ItemHistoryEntry): string {
    const text = this.#texts.get(entry) ?? JSON.stringify(entry);
    this.#texts.set(entry, text);
    return text;
  }
}

function haveSameElements(a: readonly unknown[], b: readonly unknown[]): boolean {
  return a.length === b.length && a.every((element, index) => element === b[index]);
}
