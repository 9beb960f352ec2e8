import type { FilteringType } from '../../../state/tabs';
import { keyNamesOf } from '../../query/keyFilters';
import { separateAlternatives, TOO_MANY_GROUPS } from '../../query/state/separateAlternatives';
import { markKeyRows, reconcileUsedIndex } from '../../query/state/usedIndex';
import type { FilterExpression, QueryState } from '../../types';

/** The query with one more condition, which every found item must meet. Fails with a sentence for the user. */
export function addFilterRow(state: QueryState, mode: FilteringType, row: FilterExpression): QueryState {
  const existing = mode === 'SIMPLE' ? state.filterExpressions.filter(({ attributeName }) => attributeName !== '') : [];
  const separated = separateAlternatives(existing);
  if (!separated) throw new Error(TOO_MANY_GROUPS);
  const createdAt = Math.max(row.createdAt, ...existing.map(other => other.createdAt + 1));
  const usedIndex = mode === 'SIMPLE' ? indexToKeep(state, row) : undefined;
  return markKeyRows({
    ...state,
    filteringType: 'SIMPLE',
    filterExpressions: [...separated, { ...row, createdAt }],
    usedIndex,
    forceScan: !usedIndex,
  });
}

function indexToKeep({ usedIndex }: QueryState, { attributeName }: FilterExpression) {
  return usedIndex && !keyNamesOf(usedIndex).includes(attributeName) ? usedIndex : undefined;
}

/** The same query by way of an index, if one finds exactly what the rows ask for. */
export function preferIndex(state: QueryState): QueryState {
  const indexed = reconcileUsedIndex({ ...state, forceScan: false });
  return state.usableIndexes.some(index => index.IndexName === indexed.usedIndex?.IndexName) ? indexed : state;
}
