import { attributeTypeOf, type Item } from '../../../../shared/values';
import { countTypes } from '../../paths/heldTypes';
import { isKeyRow } from '../../query/keyFilters';
import { attributePathOf } from '../../query/request/attributePath';
import type { FilterExpression } from '../../types';
import { alternativesOf } from '../simple/combinedFilters';
import type { EmptyResultReason } from './explainEmptyResult';

/** Whoever looks for one value or another may have joined them by AND. */
export function explainContradiction(
  rows: readonly FilterExpression[],
  seen: Iterable<Item>,
): EmptyResultReason | undefined {
  for (const terms of alternativesOf(rows.filter(row => !isKeyRow(row)))) {
    const equal = terms.filter(({ operator }) => operator === '=');
    const row = equal.find((row, index) =>
      equal.slice(0, index).some(other => other.attributeName === row.attributeName && !isSameValue(other, row)),
    );
    if (!row || holdsSeveral(row, seen)) continue;
    const either: FilterExpression = { ...row, logicalEvaluation: 'OR' };
    return {
      text: `"${row.attributeName}" cannot be equal to both values.`,
      // By OR, the others would be joined with one of the two only.
      ...(terms.length === 2 && { remedy: { label: 'Search for either', row: either } }),
    };
  }
  return undefined;
}

/** Lists and sets may have both, and are compared as a whole. */
function holdsSeveral(row: FilterExpression, items: Iterable<Item>): boolean {
  const types = countTypes(items, attributePathOf(row), attributeTypeOf);
  return (['L', 'SS', 'NS', 'BS'] as const).some(type => types.has(type));
}

function isSameValue(first: FilterExpression, second: FilterExpression): boolean {
  if (first.attributeValue === second.attributeValue) return true;
  // 5 and 5.0 are one number.
  const areNumbers = first.attributeType === 'Number' && second.attributeType === 'Number';
  return areNumbers && Number(first.attributeValue) === Number(second.attributeValue);
}
