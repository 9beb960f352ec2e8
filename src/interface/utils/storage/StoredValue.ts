import { readText, writeText } from './browserStorage';
import type { Format } from './formats';

export interface StoredValue<T> {
  /** What is missing or broken reads as the default. */
  read(): T;
  /** Returns false when there is no room: nothing may stop because it cannot be remembered. */
  write(value: T): boolean;
  /** For what the user asked to keep: fails with a sentence for the user when there is no room. */
  save(value: T): void;
  remove(): void;
  /** The key and the text that a write would leave there, for `writeTogether`. */
  entryOf(value: T): readonly [key: string, text: string | undefined];
}

/** Entries of one kind: one for each table, profile or model. */
export interface StoredFamily<T> {
  of(name: string): StoredValue<T>;
}

export interface EntryRules {
  /** Said on the console when the JSON text of an entry cannot be parsed. */
  warning?: (name: string) => string;
  /** A reset removes the entry, and names it so before; "" where it needs no name of its own. */
  resetAs?: string;
  /** A workspace file takes the entry along. Of a family it replaces all, also what the file does not mention. */
  isExported?: boolean;
}

/** What is known about the entries behind a value or a family. */
export interface StoredEntry {
  readonly rules: EntryRules;
  readonly isFamily: boolean;
  /** The name within the family; undefined for the key of another entry. */
  nameIn(key: string): string | undefined;
}

export function storedValue<T>(key: string, format: Format<T>, rules: EntryRules = {}): StoredValue<T> & StoredEntry {
  return {
    ...valueAt(key, format, () => rules.warning?.('')),
    rules,
    isFamily: false,
    nameIn: other => (other === key ? '' : undefined),
  };
}

/** The name takes the place of the star in the pattern of the keys. */
export function storedFamily<T>(
  pattern: `${string}*${string}`,
  format: Format<T>,
  rules: EntryRules = {},
): StoredFamily<T> & StoredEntry {
  const [start = '', end = ''] = pattern.split('*');
  return {
    of: name => valueAt(start + name + end, format, () => rules.warning?.(name)),
    rules,
    isFamily: true,
    nameIn: key =>
      key.startsWith(start) && key.endsWith(end) ? key.slice(start.length, -end.length || undefined) : undefined,
  };
}

function valueAt<T>(key: string, format: Format<T>, warning: () => string | undefined): StoredValue<T> {
  const write = (value: T) => writeText(key, format.write(value));
  return {
    read: () => format.read(readText(key), error => console.warn(warning() ?? `Ignoring the unreadable ${key}`, error)),
    write,
    save: value => {
      if (!write(value)) throw new Error("This could not be kept: Sorvanta's storage is full or blocked.");
    },
    remove: () => void writeText(key, undefined),
    entryOf: value => [key, format.write(value)],
  };
}
