import { formatCount } from '../../../../shared/text/countOf';
import { attributeTypeOf, coerceNumber, type Item } from '../../../../shared/values';
import type { ItemList } from '../../../state/tabs';
import { filterTypeOf } from '../../grid/filter/filterRowFor';
import { heldTypes, TYPE_PLURALS, TYPE_SAMPLE } from '../../paths/heldTypes';
import { isSizeOperator, operatorTakesValue } from '../../query/operators';
import { attributePathOf } from '../../query/request/attributePath';
import type { FilterAttributeType, FilterExpression } from '../../types';
import { rowTypeCandidates, withType } from '../simple/changeFilterRow';

export interface EmptyResultReason {
  text: string;
  /** The same filter with a comparison that could find something. */
  remedy?: { label: string; row: FilterExpression };
}

const PLURALS: Record<FilterAttributeType, string> = {
  String: TYPE_PLURALS.S,
  Number: TYPE_PLURALS.N,
  Binary: TYPE_PLURALS.B,
  Boolean: TYPE_PLURALS.BOOL,
  Null: TYPE_PLURALS.NULL,
};

/** Filters that also find items without the attribute. */
const FINDS_ABSENT = /^(?:!=|Not |Is )/;

/** Which filter cannot have found anything, as far as the items of the last result with any show. */
export function explainEmptyResult(
  rows: readonly FilterExpression[],
  loadedItems: ItemList,
): EmptyResultReason | undefined {
  if (loadedItems.length === 0) return undefined;
  for (const row of rows) {
    const reason = row.attributeName !== '' && !FINDS_ABSENT.test(row.operator) && explainRow(row, loadedItems);
    if (reason) return reason;
  }
  return undefined;
}

/** Filters that leave out what has a value, and let everything pass that has one of another type. */
const EXCLUDES_VALUE = /^(?:!=|Not (?!Exists))/;

/** Which filter had no part in this choice of items, although they have its attribute. Others joined by OR found them. */
export function explainIdleFilter(rows: readonly FilterExpression[], items: ItemList): EmptyResultReason | undefined {
  for (const row of rows) {
    const { attributeName, attributeType, operator } = row;
    const isExclusion = EXCLUDES_VALUE.test(operator);
    const held = otherType(row, typesOf(row, isExclusion ? items.slice(0, TYPE_SAMPLE) : items));
    if (!held) continue;
    const text = `"${attributeName}" holds ${PLURALS[held]}, but is compared with ${PLURALS[attributeType]}: this filter ${isExclusion ? 'leaves out' : 'has found'} none of these rows.`;
    return withRemedy(text, row, held);
  }
  return undefined;
}

function explainRow(row: FilterExpression, loadedItems: ItemList): EmptyResultReason | undefined {
  const { attributeName, attributeType } = row;
  const types = typesOf(row, loadedItems);
  // Rows before them may have had it, so the text says how many it speaks of.
  const lastRows = loadedItems.length === 1 ? 'last row' : `last ${formatCount(loadedItems.length)} rows`;
  if (types.size === 0) return { text: `The ${lastRows} found here had no attribute "${attributeName}".` };

  if (row.operator === 'Contains' && holdsNumberSets(row, loadedItems)) {
    const anyOf: FilterExpression = { ...row, operator: 'Contains Any', attributeType: 'Number' };
    const text = `"${attributeName}" held ${TYPE_PLURALS.NS} in the ${lastRows} found here, but is searched for a text.`;
    return { text, remedy: { label: 'Search for the number', row: anyOf } };
  }
  const held = otherType(row, types);
  if (!held) return undefined;
  const text = `"${attributeName}" held ${PLURALS[held]} in the ${lastRows} found here, but is compared with ${PLURALS[attributeType]}.`;
  return withRemedy(text, row, held);
}

function typesOf(row: FilterExpression, items: Iterable<Item>): ReadonlySet<FilterAttributeType | undefined> {
  return heldTypes(items, attributePathOf(row), filterTypeOf);
}

function holdsNumberSets(row: FilterExpression, items: Iterable<Item>): boolean {
  const types = heldTypes(items, attributePathOf(row), attributeTypeOf);
  return types.size === 1 && types.has('NS') && coerceNumber(row.attributeValue) !== undefined;
}

/** The one type that all values have, when it is not the one that the filter compares with. */
function otherType(
  { attributeType, operator }: FilterExpression,
  types: ReadonlySet<FilterAttributeType | undefined>,
): FilterAttributeType | undefined {
  const isTyped = operatorTakesValue(operator) && operator !== 'Type Is' && !isSizeOperator(operator);
  const [held] = types;
  return isTyped && types.size === 1 && held !== attributeType ? held : undefined;
}

function withRemedy(text: string, row: FilterExpression, held: FilterAttributeType): EmptyResultReason {
  if (!rowTypeCandidates(row).includes(held)) return { text };
  return { text, remedy: { label: `Compare with ${PLURALS[held]}`, row: withType(row, held) } };
}
