import { pageStorage } from '../pageStorage';
import { storedKeys, writeText } from './browserStorage';
import type { StoredEntry } from './StoredValue';

const entries: readonly StoredEntry[] = Object.values(pageStorage);

/** The tables, profiles or models for which the family holds something. */
export function storedNames(family: StoredEntry): string[] {
  return storedKeys().flatMap(key => (entryOf(key) === family ? (family.nameIn(key) ?? []) : []));
}

/** What a reset would remove now beside the settings, as the user knows it. */
export function resetNames(): string[] {
  const stored = new Set(storedKeys().map(entryOf));
  return [...new Set(entries.flatMap(entry => (stored.has(entry) && entry.rules.resetAs) || []))];
}

export function resetPageStorage(): void {
  for (const key of keysOf(({ rules }) => rules.resetAs !== undefined)) writeText(key, undefined);
}

/** The keys whose values go into a workspace file. */
export function exportedKeys(): string[] {
  return keysOf(({ rules }) => rules.isExported === true);
}

/** The keys that go before a workspace file replaces what is there, whether the file mentions them or not. */
export function replacedKeys(): string[] {
  return keysOf(({ rules, isFamily }) => isFamily && rules.isExported === true);
}

function keysOf(isWanted: (entry: StoredEntry) => boolean): string[] {
  return storedKeys().filter(key => {
    const entry = entryOf(key);
    return entry !== undefined && isWanted(entry);
  });
}

/** A key that two entries could claim belongs to the first of them. */
export function entryOf(key: string): StoredEntry | undefined {
  return entries.find(entry => entry.nameIn(key) !== undefined);
}
