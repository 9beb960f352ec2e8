/*
 * Guesses a column type from one value. Texts are judged by what they spell, DynamoDB's own
 * spelling by its type name, and other values by the attribute type they would be stored as.
 */
import type { ImportColumnType } from '../../../../shared/protocol/transfer';
import { attributeTypeOf, isAttributeValue, parseLosslessJson, toLosslessValue } from '../../../../shared/values';

/** By the types of DynamoDB's attributes. */
export const COLUMN_TYPES_OF_ATTRIBUTES: { readonly [type: string]: ImportColumnType } = {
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

/** The type that a value of a file seems to have; none for a missing one. */
export function inferImportColumnType(value: unknown): ImportColumnType | undefined {
  if (value === undefined || value === null) return undefined;
  if (typeof value === 'string') return inferTypeOfText(value);
  if (isAttributeValue(value)) return COLUMN_TYPES_OF_ATTRIBUTES[Object.keys(value)[0]!];
  try {
    return COLUMN_TYPES_OF_ATTRIBUTES[attributeTypeOf(toLosslessValue(value))];
  } catch {
    // An object that looks like a tag but is none, such as `{"$set":[]}`, is taken for an ordinary
    // map.
    return 'map (object)';
  }
}

function inferTypeOfText(text: string): ImportColumnType | undefined {
  const trimmed = text.trim();
  if (/^(?:true|false)$/i.test(trimmed)) return 'boolean';
  // A text of digits stays a string.
  if (!/^[{[]/.test(trimmed)) return 'string';
  let value: unknown;
  try {
    value = parseLosslessJson(trimmed);
  } catch {
    return 'string';
  }
  // The text began with a brace or bracket, so the parsed value is no text and this goes one level
  // deep at most.
  return inferImportColumnType(value);
}
