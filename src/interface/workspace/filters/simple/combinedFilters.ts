import { isKeyRow } from '../../query/keyFilters';
import { isFilledIn } from '../../query/request/declaredTypes';
import { filterRowText } from '../../query/request/filterTextOf';
import type { FilterExpression } from '../../types';

/**
 * How filters are read that are joined by AND and by OR without brackets: AND first, whatever their order. Nothing where
 * only one reading is possible.
 */
export function combinedFilters(rows: readonly FilterExpression[]): string | undefined {
  const alternatives = alternativesOf(rows.filter(row => !isKeyRow(row))).map(terms => terms.map(filterRowText));
  if (alternatives.length < 2 || alternatives.every(({ length }) => length === 1)) return undefined;
  const text = alternatives.map(terms => (terms.length > 1 ? `(${terms.join(' AND ')})` : terms[0])).join(' OR ');
  const keys = rows.filter(row => isKeyRow(row) && isFilledIn(row)).map(filterRowText);
  return keys.length > 0 ? `${keys.join(' AND ')} AND (${text})` : text;
}

/** The filters that OR joins, each with those that AND joins to it; none where brackets say it. */
export function alternativesOf(rows: readonly FilterExpression[]): FilterExpression[][] {
  const named = rows.filter(({ attributeName }) => attributeName !== '');
  if (named.some(({ groupStart, groupEnd }) => groupStart || groupEnd)) return [];
  const alternatives: FilterExpression[][] = [];
  for (const row of named) {
    const last = alternatives.at(-1);
    if (last && row.logicalEvaluation !== 'OR') last.push(row);
    else alternatives.push([row]);
  }
  return alternatives;
}
