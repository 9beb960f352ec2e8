import type { FilterExpression, QueryIndex, QueryState } from '../../types';
import { isKeyRow, keyNamesOf, matchKeyFilters, usableIndexesOf } from '../keyFilters';
import { isKeyConditionOperator } from '../operators';
import { hasAlternatives, separateAlternatives } from './separateAlternatives';

/**
 * Chooses the index again after the rows have changed.
 * The preferred one comes first, then the one in use, then the first that serves.
 */
export function reconcileUsedIndex(state: QueryState, preferred?: QueryIndex): QueryState {
  const usableIndexes = usableIndexesOf(state.indexes, state.filterExpressions);
  const usable = (index: QueryIndex | undefined) =>
    usableIndexes.find(({ IndexName }) => IndexName === index?.IndexName);
  const usedIndex = state.forceScan ? undefined : (usable(preferred) ?? usable(state.usedIndex) ?? usableIndexes[0]);
  return markKeyRows({ ...state, usedIndex });
}

/** Marks the rows that the used index compares its keys with, and says which indexes could take its place. */
export function markKeyRows(state: QueryState): QueryState {
  const { usedIndex, indexes, filterExpressions: rows } = state;
  const index = usedIndex && matchKeyFilters(rows, usedIndex) ? usedIndex : undefined;
  const filterExpressions = (releaseKeys(rows, index) ?? rows).map(row => markKeyRow(row, index));
  return {
    ...state,
    filterExpressions,
    usableIndexes: indexes.filter(other => findsTheSame(filterExpressions, other)),
  };
}

/**
 * The rows as the index takes them, or a Scan: those that are no longer compared with a key join the others
 * and must not become their alternatives. Nothing when groups stand in the way.
 */
export function releaseKeys(
  rows: readonly FilterExpression[],
  index: QueryIndex | undefined,
): readonly FilterExpression[] | undefined {
  const names = index ? keyNamesOf(index) : [];
  const isKeyLost = rows.some(row => isKeyRow(row) && !names.includes(row.attributeName));
  return isKeyLost ? separateAlternatives(rows) : rows;
}

function markKeyRow(row: FilterExpression, index: QueryIndex | undefined): FilterExpression {
  const { queryIndexName: _partition, sortQueryIndexName: _sort, ...unmarked } = row;
  const [partitionName, sortName] = index ? keyNamesOf(index) : [];
  if (!index || ![partitionName, sortName].includes(row.attributeName)) return unmarked;
  const keyRow = { ...unmarked, logicalEvaluation: 'AND' as const };
  if (row.attributeName === partitionName) return { ...keyRow, queryIndexName: index.IndexName };
  const operator = isKeyConditionOperator(row.operator) ? row.operator : '=';
  return { ...keyRow, operator, sortQueryIndexName: index.IndexName };
}

/** Whether a Query on the index can compare the rows as they are: none of its keys is one of several alternatives. */
function findsTheSame(rows: readonly FilterExpression[], index: QueryIndex): boolean {
  const keys = matchKeyFilters(rows, index);
  if (!keys || (keys.sortKey && !isKeyConditionOperator(keys.sortKey.operator))) return false;
  const others = rows.filter(row => !isKeyRow(row) && row.attributeName !== '');
  return !hasAlternatives(others) || others.every(row => !keyNamesOf(index).includes(row.attributeName));
}
