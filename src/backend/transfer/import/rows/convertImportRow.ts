import type { ImportColumnType } from '../../../../shared/protocol/transfer';
import { repeatedNameIn } from '../../../../shared/text/repeatedNameIn';
import {
  type Item,
  type LosslessValue,
  numberText,
  parseLosslessJson,
  toLosslessValue,
} from '../../../../shared/values';
import { isRecord } from '../../../../shared/values/isRecord';
import { COLUMN_TYPES } from './columnTypes';

export interface ImportConversion {
  /** What the user chose for the columns. The values of all others stay as they are in the file. */
  types: ReadonlyMap<string, ImportColumnType>;
  /** Other attributes are left out. */
  allowedFields?: ReadonlySet<string> | undefined;
  /**
   * Present when texts of the file may stand for values that it has no other way to write: all JSON texts of these
   * columns do, and in the others only those that name their type.
   */
  jsonColumns?: ReadonlySet<string> | undefined;
  /** The values are cells without types: base64 may look like a number there. */
  isCsv?: boolean;
  /** Makes an empty text of a missing value in a column of texts. */
  keepEmptyStrings?: boolean;
  /** Leaves out what is empty instead of storing it. */
  skipEmptyValues?: boolean;
}

/** Values in files may also be written as DynamoDB spells them, or as older versions did. */
export const FILE_VALUES = { acceptDynamoJson: true, acceptLegacyTags: true };

const IN_BRACES = /^\s*\{/;
const WITH_TYPE = /^\{"\$(?:binary|set|map)":/;

export const NOT_AN_OBJECT = 'Each imported row must be an object.';

/** Makes the item that a row of the file stands for, or fails with a sentence about the row. */
export function convertImportRow(row: unknown, conversion: ImportConversion): Item {
  if (!isRecord(row)) throw new Error(NOT_AN_OBJECT);
  // A copy by spreading has every name as a member of its own, so that writing to "__proto__" is safe.
  const item = { ...row } as Item;
  const left: string[] = [];
  for (const name in row) {
    const value = convertValue(name, row[name], conversion);
    if (value === undefined) left.push(name);
    else item[name] = value;
  }
  if (left.length === 0) return item;
  const names = new Set(left);
  return Object.fromEntries(Object.entries(item).filter(([name]) => !names.has(name)));
}

/** Gives nothing for a value that is left out. */
function convertValue(name: string, value: unknown, conversion: ImportConversion): LosslessValue | undefined {
  const { types, allowedFields, jsonColumns, skipEmptyValues, keepEmptyStrings } = conversion;
  if (allowedFields && !allowedFields.has(name)) return undefined;
  const type = types.get(name);
  if (type === 'exclude attribute' || (skipEmptyValues && isEmptyImportValue(value))) return undefined;
  if (value === undefined) return type === 'string' && keepEmptyStrings ? '' : undefined;
  if (value === null) return null;
  if (type === undefined) {
    const mayBeJson = typeof value === 'string' && jsonColumns && (jsonColumns.has(name) || WITH_TYPE.test(value));
    const read = mayBeJson ? parseJson(name, value) : undefined;
    return decode(name, read === undefined ? value : read);
  }
  if (!Object.hasOwn(COLUMN_TYPES, type)) {
    throw new Error(`Unsupported conversion type "${type}" for attribute "${name}".`);
  }
  const { readsJson, convert } = COLUMN_TYPES[type];
  const isJson =
    typeof value === 'string' && (readsJson === 'always' || (readsJson === 'in braces' && IN_BRACES.test(value)));
  const cell = conversion.isCsv && type === 'binary' ? (numberText(value) ?? value) : value;
  const read = isJson ? parseCell(name, value) : cell;
  const decoded = decode(name, read);
  try {
    return convert(decoded, read);
  } catch (failure) {
    throw new Error(`Attribute "${name}" ${(failure as Error).message}`);
  }
}

function parseCell(name: string, text: string): unknown {
  const value = parseJson(name, text);
  if (value === undefined) throw new Error(`Attribute "${name}" must contain valid JSON.`);
  return value;
}

/** Gives nothing for another text. */
function parseJson(name: string, text: string): unknown {
  let value: unknown;
  try {
    value = parseLosslessJson(text);
  } catch {
    return undefined;
  }
  const repeated = repeatedNameIn(text);
  if (repeated !== undefined) throw new Error(`Attribute "${name}" has "${repeated}" twice in the same object.`);
  return value;
}

function decode(name: string, value: unknown): LosslessValue | undefined {
  try {
    return toLosslessValue(value, FILE_VALUES);
  } catch (failure) {
    throw new Error(`Attribute "${name}" is invalid: ${(failure as Error).message}`);
  }
}

/** Whether a value of a file says that there is none, in DynamoDB's own spelling as well. */
export function isEmptyImportValue(value: unknown): boolean {
  if (value === undefined || value === null || value === '') return true;
  if (!isRecord(value) || !('S' in value || 'NULL' in value) || Object.keys(value).length !== 1) return false;
  return value.S === '' || value.NULL === true;
}
