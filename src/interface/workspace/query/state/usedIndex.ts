import type { FilterExpression, QueryIndex, QueryState } from '../../types';
import { keyNamesOf, matchKeyFilters, usableIndexesOf } from '../keyFilters';
import { isKeyConditionOperator } from '../operators';

/**
 * Chooses the index again after the rows have changed.
 * The preferred one comes first, then the one in use, then the first that serves.
 */
export function reconcileUsedIndex(state: QueryState, preferred?: QueryIndex): QueryState {
  const usableIndexes = usableIndexesOf(state.indexes, state.filterExpressions);
  const usable = (index: QueryIndex | undefined) =>
    usableIndexes.find(({ IndexName }) => IndexName === index?.IndexName);
  const usedIndex = state.forceScan ? undefined : (usable(preferred) ?? usable(state.usedIndex) ?? usableIndexes[0]);
  return markKeyRows({ ...state, usableIndexes, usedIndex });
}

/** Marks the rows that the used index compares its keys with. */
export function markKeyRows(state: QueryState): QueryState {
  const { usedIndex, filterExpressions } = state;
  const index = usedIndex && matchKeyFilters(filterExpressions, usedIndex) ? usedIndex : undefined;
  return { ...state, filterExpressions: filterExpressions.map(row => markKeyRow(row, index)) };
}

function markKeyRow(row: FilterExpression, index: QueryIndex | undefined): FilterExpression {
  const { queryIndexName: _partition, sortQueryIndexName: _sort, ...unmarked } = row;
  if (!index) return unmarked;
  const [partitionName, sortName] = keyNamesOf(index);
  if (row.attributeName === partitionName) return { ...unmarked, queryIndexName: index.IndexName };
  if (row.attributeName !== sortName) return unmarked;
  const operator = isKeyConditionOperator(row.operator) ? row.operator : '=';
  return { ...unmarked, operator, sortQueryIndexName: index.IndexName };
}
