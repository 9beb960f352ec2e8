import type { ImportColumnType } from '../../../shared/protocol/transfer';
import {
  attributeTypeOf,
  type Item,
  isAttributeValue,
  isNumberTag,
  ownMember,
  parseLosslessJson,
  toLosslessValue,
} from '../../../shared/values';

const TYPES_OF_ATTRIBUTES: { readonly [type: string]: ImportColumnType } = {
  S: 'string',
  N: 'number',
  B: 'binary',
  BOOL: 'boolean',
  L: 'list (array)',
  M: 'map (object)',
  SS: 'set (array)',
  NS: 'set (array)',
  BS: 'set (array)',
};

/**
 * The type that a column seems to have. Where the file tells texts from other values, what stands in a text counts only
 * in the columns that have JSON.
 */
export function inferColumnType(
  name: string,
  rows: readonly Item[],
  jsonColumns: readonly string[] = [name],
): ImportColumnType {
  const sample = rows.map(row => ownMember(row, name)).find(value => value !== undefined && value !== null);
  if (typeof sample === 'string' && !jsonColumns.includes(name)) return 'string';
  return inferImportColumnType(sample) ?? 'string';
}

export function hasNumbers(name: string, rows: readonly Item[]): boolean {
  return rows.some(row => inferImportColumnType(ownMember(row, name)) === 'number');
}

/** Whether a column holds postcodes, phone numbers or the like, which would lose their first characters as numbers. */
export function hasCodes(name: string, rows: readonly Item[]): boolean {
  return rows.some(row => {
    const value = ownMember(row, name);
    return isNumberTag(value) && /^(?:\+|-?0\d)/.test(value.$number);
  });
}

/** The type of a column whose attribute the table declares. */
export function declaredColumnType(attributeType: string | undefined): ImportColumnType | undefined {
  return attributeType === undefined ? undefined : TYPES_OF_ATTRIBUTES[attributeType];
}

/** The type that a value of a file seems to have; none for a missing one. */
export function inferImportColumnType(value: unknown): ImportColumnType | undefined {
  if (value === undefined || value === null) return undefined;
  if (typeof value === 'string') return inferTypeOfText(value);
  if (isAttributeValue(value)) return TYPES_OF_ATTRIBUTES[Object.keys(value)[0]!];
  try {
    return TYPES_OF_ATTRIBUTES[attributeTypeOf(toLosslessValue(value))];
  } catch {
    return 'map (object)';
  }
}

function inferTypeOfText(text: string): ImportColumnType | undefined {
  const trimmed = text.trim();
  if (/^(?:true|false)$/i.test(trimmed)) return 'boolean';
  if (!/^[{[]/.test(trimmed)) return 'string';
  let value: unknown;
  try {
    value = parseLosslessJson(trimmed);
  } catch {
    return 'string';
  }
  return inferImportColumnType(value);
}
