import { formatCount } from '../../../../shared/text/countOf';
import { valueAtPath } from '../../../../shared/values';
import type { ItemList } from '../../../state/tabs';
import { filterTypeOf } from '../../grid/filter/filterRowFor';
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
  String: 'texts',
  Number: 'numbers',
  Binary: 'binary values',
  Boolean: 'true or false',
  Null: 'NULL',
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

function explainRow(row: FilterExpression, loadedItems: ItemList): EmptyResultReason | undefined {
  const { attributeName, attributeType, operator } = row;
  const path = attributePathOf(row);
  const types = new Set<FilterAttributeType | undefined>();
  for (const item of loadedItems) {
    const value = valueAtPath(item, path);
    if (value !== undefined) types.add(filterTypeOf(value));
  }
  // Rows before them may have had it, so the text says how many it speaks of.
  const lastRows = loadedItems.length === 1 ? 'last row' : `last ${formatCount(loadedItems.length)} rows`;
  if (types.size === 0) return { text: `The ${lastRows} found here had no attribute "${attributeName}".` };

  const isTyped = operatorTakesValue(operator) && operator !== 'Type Is' && !isSizeOperator(operator);
  const [held] = types;
  if (!isTyped || types.size > 1 || !held || held === attributeType) return undefined;
  const text = `"${attributeName}" held ${PLURALS[held]} in the ${lastRows} found here, but is compared with ${PLURALS[attributeType]}.`;
  if (!rowTypeCandidates(row).includes(held)) return { text };
  return { text, remedy: { label: `Compare with ${PLURALS[held]}`, row: withType(row, held) } };
}
