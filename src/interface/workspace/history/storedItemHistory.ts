import { isRecord } from '../../../shared/values/isRecord';
import { pageStorage } from '../../utils/pageStorage';
import { storedNames } from '../../utils/storage/storedEntries';
import type { ItemHistoryEntry } from '../types';
import { addDropped, type DroppedChanges, droppedCount } from './droppedChanges';
import { dispensability, type ItemHistoryState } from './itemHistoryReducer';
import { changeIdOf } from './otherHalfOf';

/** Characters of all tables together: settings and favourites need room in the same storage. */
const MAX_CHARACTERS = 2_000_000;

/** The least that is tried when others have filled the storage. */
const MIN_CHARACTERS = 100_000;

export function loadItemHistory(): ItemHistoryState {
  const entries = storedNames(pageStorage.itemHistory).map(path => [path, readEntries(path)] as const);
  const dropped = storedNames(pageStorage.droppedHistory);
  return {
    entries: Object.fromEntries(entries.filter(([, stored]) => stored.length > 0)),
    dropped: Object.fromEntries(dropped.map(path => [path, pageStorage.droppedHistory.of(path).read()])),
    knownUpTo: pageStorage.knownWrites.read(),
  };
}

/** A text that cannot be read is removed. */
function readEntries(tablePath: string): ItemHistoryEntry[] {
  const text = pageStorage.itemHistory.of(tablePath);
  try {
    const stored: unknown = JSON.parse(text.read());
    return Array.isArray(stored) ? stored.filter(isEntry) : [];
  } catch {
    text.remove();
    return [];
  }
}

function isEntry(value: unknown): value is ItemHistoryEntry {
  return isRecord(value) && typeof value.id === 'string' && typeof value.at === 'number' && isRecord(value.key);
}

interface StoredTable {
  entries: readonly ItemHistoryEntry[];
  dropped: DroppedChanges;
}

const NOTHING: StoredTable = { entries: [], dropped: {} };

/** Keeps the stored texts as the history is, as far as they have room. */
export class StoredItemHistory {
  readonly #stored: Map<string, StoredTable>;
  readonly #texts = new WeakMap<ItemHistoryEntry, string>();
  #knownUpTo: number;

  constructor(loaded: ItemHistoryState) {
    this.#knownUpTo = loaded.knownUpTo;
    this.#stored = tablesOf(loaded, entries => entries);
  }

  store(history: ItemHistoryState): void {
    for (let room = MAX_CHARACTERS; room >= MIN_CHARACTERS; room /= 2) {
      if (!this.#storeWithin(room, history)) continue;
      this.#storeKnown(history.knownUpTo);
      return;
    }
    console.warn('Could not persist the item history');
  }

  /** After the entries: a browser that is killed loses what was stored last, and never the entries alone. */
  #storeKnown(knownUpTo: number): void {
    if (knownUpTo !== this.#knownUpTo && pageStorage.knownWrites.write(knownUpTo)) this.#knownUpTo = knownUpTo;
  }

  #storeWithin(room: number, history: ItemHistoryState): boolean {
    const selected = this.#selectFromAll(room, Object.values(history.entries));
    const tables = tablesOf(history, entries => entries.filter(entry => selected.has(entry)));
    const changes = [...new Set([...this.#stored.keys(), ...tables.keys()])].flatMap(path => {
      const [before, table] = [this.#stored.get(path) ?? NOTHING, tables.get(path) ?? NOTHING];
      return isSame(before, table)
        ? []
        : { path, table, growth: this.#lengthOf(table.entries) - this.#lengthOf(before.entries) };
    });
    // What becomes shorter makes room for what grows.
    return changes.toSorted((a, b) => a.growth - b.growth).every(({ path, table }) => this.#write(path, table));
  }

  #write(path: string, table: StoredTable): boolean {
    const texts = table.entries.map(entry => this.#textOf(entry));
    if (!pageStorage.itemHistory.of(path).write(texts.length > 0 ? `[${texts.join(',')}]` : '')) return false;
    this.#stored.set(path, table);
    return pageStorage.droppedHistory.of(path).write(table.dropped);
  }

  /** Tables share the room: a correction of thousands of items leaves that of the few changes elsewhere alone. */
  #selectFromAll(room: number, tables: readonly (readonly ItemHistoryEntry[])[]): ReadonlySet<ItemHistoryEntry> {
    const smallestFirst = tables
      .map(entries => ({ entries, length: this.#lengthOf(entries) }))
      .toSorted((a, b) => a.length - b.length);
    let left = room;
    const selected = smallestFirst.flatMap(({ entries }, index) => {
      const kept = this.#select(left / (smallestFirst.length - index), entries);
      left -= this.#lengthOf(kept);
      return kept;
    });
    return new Set(selected);
  }

  /** Leaves out what is already undone, then undos, then the oldest, and always what is larger than all the room. */
  #select(room: number, entries: readonly ItemHistoryEntry[]): ItemHistoryEntry[] {
    // Where an item went and where it came are kept together: either of them alone would be undone wrongly.
    const writes = new Map<string, ItemHistoryEntry[]>();
    for (const entry of entries.toSorted(byImportance)) {
      const id = changeIdOf(entry);
      const parts = writes.get(id);
      if (parts) parts.push(entry);
      else writes.set(id, [entry]);
    }
    const selected: ItemHistoryEntry[] = [];
    let characters = 0;
    for (const parts of writes.values()) {
      const length = this.#lengthOf(parts);
      if (length > room) continue;
      characters += length;
      if (characters > room) break;
      selected.push(...parts);
    }
    return selected;
  }

  #lengthOf(entries: readonly ItemHistoryEntry[]): number {
    return entries.reduce((sum, entry) => sum + this.#textOf(entry).length + 1, 0);
  }

  #textOf(entry: ItemHistoryEntry): string {
    const text = this.#texts.get(entry) ?? JSON.stringify(entry);
    this.#texts.set(entry, text);
    return text;
  }
}

/** Each table with the entries that are kept, and how many are not. */
function tablesOf(
  { entries, dropped }: ItemHistoryState,
  keep: (entries: readonly ItemHistoryEntry[]) => readonly ItemHistoryEntry[],
): Map<string, StoredTable> {
  const paths = [...new Set([...Object.keys(entries), ...Object.keys(dropped)])];
  return new Map(
    paths.map(path => {
      const all = entries[path] ?? [];
      const kept = keep(all);
      return [path, { entries: kept, dropped: addDropped(dropped[path] ?? {}, all, kept) }];
    }),
  );
}

function byImportance(a: ItemHistoryEntry, b: ItemHistoryEntry): number {
  return dispensability(a) - dispensability(b) || b.at - a.at;
}

function isSame(a: StoredTable, b: StoredTable): boolean {
  const hasSameEntries =
    a.entries.length === b.entries.length && a.entries.every((entry, index) => entry === b.entries[index]);
  return hasSameEntries && droppedCount(a.dropped) === droppedCount(b.dropped);
}
