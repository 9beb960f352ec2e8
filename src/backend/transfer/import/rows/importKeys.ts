import type { ImportFailure } from '../../../../shared/protocol/transfer';
import {
  canonicalNumber,
  type Item,
  isBinaryTag,
  isNumberTag,
  type LosslessValue,
  numberText,
  ownMember,
  toLosslessValue,
} from '../../../../shared/values';
import { isRecord } from '../../../../shared/values/isRecord';
import { shorten } from '../failureText';
import { FILE_VALUES, NOT_AN_OBJECT } from './convertImportRow';

/** The key of a table, as its description has it. */
export interface TableKey {
  /** The partition key first. */
  names: readonly string[];
  /** "S", "N" or "B", by attribute. */
  types: ReadonlyMap<string, string>;
}

const MAX_SHOWN_TEXT = 80;

/** Fails when an item lacks a part of the key or has one of another type. */
export function checkKeyAttributes(item: Item, { names, types }: TableKey): void {
  for (const name of names) {
    const value = ownMember(item, name) ?? null;
    if (value === null) throw new Error(`Missing required key attribute "${name}".`);
    const problem = problemOfKey(value, types.get(name));
    if (problem) throw new Error(`Key attribute "${name}" ${problem}`);
  }
}

function problemOfKey(value: LosslessValue, type: string | undefined): string | undefined {
  const isText = typeof value === 'string';
  const isNumber = typeof value === 'number' || isNumberTag(value);
  switch (type) {
    case 'S':
      return isText && value !== '' ? undefined : 'must be a non-empty string.';
    case 'N':
      return isNumber ? undefined : 'must be a number.';
    case 'B':
      return isBinaryTag(value) && value.$binary !== '' ? undefined : 'must be non-empty binary data.';
    default:
      return isText || isNumber || isBinaryTag(value) ? undefined : 'has an unsupported value type.';
  }
}

/** Says what keeps a row of the file from being an item of the table, before anybody chose types for its columns. */
export function checkRowKeys(row: unknown, keyNames: readonly string[]): string | undefined {
  if (!isRecord(row)) return NOT_AN_OBJECT;
  const invalid = keyNames.find(name => !Object.hasOwn(row, name) || !isUsableKeyValue(row[name]));
  return invalid === undefined ? undefined : `Missing or invalid required key attribute "${invalid}".`;
}

function isUsableKeyValue(value: unknown): boolean {
  if (typeof value === 'string') return value !== '';
  if (typeof value === 'number') return Number.isFinite(value);
  if (typeof value !== 'object' || value === null) return false;
  try {
    const decoded = toLosslessValue(value, FILE_VALUES) ?? '';
    const isText = typeof decoded === 'string' && decoded !== '';
    return isText || typeof decoded === 'number' || isNumberTag(decoded) || isBinaryTag(decoded);
  } catch {
    return false;
  }
}

/** One text for all items with the same key, however its numbers are written. */
export function importItemKey(item: Item, keyNames: readonly string[]): string {
  // Every row needs it, and `keyFingerprint` takes five times as long.
  return JSON.stringify(
    keyNames.map(name => {
      const value = ownMember(item, name);
      if (isBinaryTag(value)) return `B:${value.$binary}`;
      return typeof value === 'string' ? `S:${value}` : `N:${canonicalNumber(value)}`;
    }),
  );
}

/** What the user and the log read of a row: its key and nothing else. */
export function summarizeKey(row: unknown, keyNames: readonly string[]): ImportFailure['key'] {
  if (!isRecord(row)) return undefined;
  const present = keyNames.filter(name => Object.hasOwn(row, name) && row[name] !== undefined);
  return Object.fromEntries(present.map(name => [name, summarizeValue(row[name])]));
}

function summarizeValue(value: unknown): string | number | boolean {
  if (typeof value === 'string') return shorten(value, MAX_SHOWN_TEXT);
  if (typeof value === 'number' || typeof value === 'boolean') return value;
  if (isBinaryTag(value)) return `<binary ${value.$binary}>`;
  return numberText(value) ?? `<${value === null ? 'null' : typeof value}>`;
}
