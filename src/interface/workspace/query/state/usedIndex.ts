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
  const names = index ? keyNamesOf(index) : [];
  // A row that was compared with a key joins the others now, and must not become one of their alternatives.
  const isKeyLost = rows.some(row => isKeyRow(row) && !names.includes(row.attributeName));
  const joined = (isKeyLost && separateAlternatives(rows)) || rows;
  const filterExpressions = joined.map(row => markKeyRow(row, index));
  return {
    ...state,
    filterExpressions,
    usableIndexes: indexes.filter(other => findsTheSame(filterExpressions, other)),
  };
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

/** Whether all rows still compare as before: a sort key takes only some operators. */
export function hasSameOperators(state: QueryState, before: QueryState): boolean {
  const operators = new Map(before.filterExpressions.map(({ id, operator }) => [id, operator]));
  return state.filterExpressions.every(({ id, operator }) => operators.get(id) === operator);
}

/** Whether a Query on the index can compare the rows as they are: none of its keys is one of several alternatives. */
function findsTheSame(rows: readonly FilterExpression[], index: QueryIndex): boolean {
  const keys = matchKeyFilters(rows, index);
  if (!keys || (keys.sortKey && !isKeyConditionOperator(keys.sortKey.operator))) return false;
  const others = rows.filter(row => !isKeyRow(row) && row.attributeName !== '');
  return !hasAlternatives(others) || others.every(row => !keyNamesOf(index).includes(row.attributeName));
}
