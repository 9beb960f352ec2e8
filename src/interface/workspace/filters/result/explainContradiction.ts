import { isKeyRow } from '../../query/keyFilters';
import type { FilterExpression } from '../../types';
import { alternativesOf } from '../simple/combinedFilters';
import type { EmptyResultReason } from './explainEmptyResult';

/** Whoever looks for one value or another may have joined them by AND. */
export function explainContradiction(rows: readonly FilterExpression[]): EmptyResultReason | undefined {
  for (const terms of alternativesOf(rows.filter(row => !isKeyRow(row)))) {
    const equal = terms.filter(({ operator }) => operator === '=');
    const row = equal.find((row, index) =>
      equal.slice(0, index).some(other => other.attributeName === row.attributeName && !isSameValue(other, row)),
    );
    if (!row) continue;
    const either: FilterExpression = { ...row, logicalEvaluation: 'OR' };
    return {
      text: `No item has both values in "${row.attributeName}".`,
      // By OR, the others would be joined with one of the two only.
      ...(terms.length === 2 && { remedy: { label: 'Search for either', row: either } }),
    };
  }
  return undefined;
}

function isSameValue(first: FilterExpression, second: FilterExpression): boolean {
  if (first.attributeValue === second.attributeValue) return true;
  // 5 and 5.0 are one number.
  const areNumbers = first.attributeType === 'Number' && second.attributeType === 'Number';
  return areNumbers && Number(first.attributeValue) === Number(second.attributeValue);
}
