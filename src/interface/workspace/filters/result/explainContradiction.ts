import type { FilterExpression } from '../../types';
import type { EmptyResultReason } from './explainEmptyResult';

/** Whoever looks for one value or another may have joined them by AND. */
export function explainContradiction(rows: readonly FilterExpression[]): EmptyResultReason | undefined {
  for (const [index, row] of rows.entries()) {
    if (row.operator !== '=' || row.logicalEvaluation === 'OR' || row.attributeName === '') continue;
    const other = rows
      .slice(0, index)
      .find(({ attributeName, operator }) => attributeName === row.attributeName && operator === '=');
    if (!other || other.attributeValue === row.attributeValue) continue;
    return {
      text: `No item has both values in "${row.attributeName}".`,
      remedy: { label: 'Search for either', row: { ...row, logicalEvaluation: 'OR' } },
    };
  }
  return undefined;
}
