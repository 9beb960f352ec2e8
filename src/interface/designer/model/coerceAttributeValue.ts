/*
 * Turns input from an editor into a value that fits the type of a cell, or into an error sentence.
 * Scalars, maps and lists are checked in place, while the three kinds of sets share one routine
 * driven by a small table of rules. Nothing is thrown: refused input comes back unchanged beside
 * the error, so that it can still be shown. Callers therefore have to look at the error before
 * they use the value.
 */
import { isBase64Text } from '../../../shared/values';
import { isRecord } from '../../../shared/values/isRecord';
import { normalizeAttributeType } from './attributeTypes';
import { isNumericValue, toDesignerNumber } from './numbers';

export interface CoercedValue {
  readonly value?: unknown;
  /** A sentence for the user. Such a value must not be stored. */
  readonly error?: string;
}

/** Makes a value of the type from what the user typed. */
export function coerceAttributeValue(type: string, raw: unknown): CoercedValue {
  switch (normalizeAttributeType(type)) {
    case 'number':
      // No input gives neither a value nor an error: the cell simply has no number yet.
      if (raw === '' || raw === undefined || raw === null) return {};
      return isNumericValue(raw)
        ? { value: toDesignerNumber(raw) }
        : { value: raw, error: 'Number attributes need a numeric value.' };
    case 'boolean':
      // Never fails. Whatever is not one of these three forms counts as false, "yes" and 1
      // included.
      return { value: raw === true || raw === 'true' || raw === 'TRUE' };
    case 'null':
      return { value: null };
    case 'map':
      // Only the outer shape is checked here; the members of maps and lists are taken as they are.
      return isRecord(raw) ? { value: raw } : { value: raw, error: 'Map attributes need a JSON object.' };
    case 'list':
      return Array.isArray(raw) ? { value: raw } : { value: raw, error: 'List attributes need a JSON array.' };
    case 'stringSet':
      return coerceSet(raw, sets.string);
    case 'numberSet':
      return coerceSet(raw, sets.number);
    case 'binarySet':
      return coerceSet(raw, sets.binary);
    case 'binary':
      if (raw === undefined || raw === null) return { value: '' };
      return isBase64Text(raw) ? { value: raw } : { value: raw, error: 'Binary attributes hold base64 text.' };
    default:
      // Strings are passed on without a check or a conversion.
      return { value: raw };
  }
}

interface SetRules {
  name: string;
  elements: string;
  isElement: (element: unknown) => boolean;
  /**
   * The parameter is never so that converters of different element types fit; the elements have
   * passed isElement before they get here.
   */
  convert?: (element: never) => unknown;
}

const sets = {
  string: { name: 'String Set', elements: 'strings', isElement: element => typeof element === 'string' },
  number: { name: 'Number Set', elements: 'numbers', isElement: isNumericValue, convert: toDesignerNumber },
  binary: { name: 'Binary Set', elements: 'base64 strings', isElement: isBase64Text },
} satisfies Record<string, SetRules>;

function coerceSet(raw: unknown, { name, elements, isElement, convert }: SetRules): CoercedValue {
  if (!Array.isArray(raw)) return { value: raw, error: `${name} attributes need a JSON array of ${elements}.` };
  // One wrong element refuses the whole set; nothing is left out silently.
  if (!raw.every(isElement)) return { value: raw, error: `${name} attributes may only contain ${elements}.` };
  // Converted first and then freed of repeats, so two spellings that become the same number count
  // once. The order of first appearance stays.
  const value = [...new Set(convert ? raw.map(element => convert(element as never)) : raw)];
  // An empty array passes the test of its elements, as there is none to fail it, and is caught
  // only here.
  return value.length > 0 ? { value } : { value, error: 'DynamoDB does not allow empty sets.' };
}
