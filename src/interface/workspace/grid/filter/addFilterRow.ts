import type { FilteringType } from '../../../state/tabs';
import { keyNamesOf, usableIndexesOf } from '../../query/keyFilters';
import { reconcileUsedIndex } from '../../query/state/usedIndex';
import type { FilterExpression, QueryState } from '../../types';

/** The query with one more condition, which every found item must meet. Fails with a sentence for the user. */
export function addFilterRow(state: QueryState, mode: FilteringType, row: FilterExpression): QueryState {
  const existing = mode === 'SIMPLE' ? state.filterExpressions.filter(({ attributeName }) => attributeName !== '') : [];
  const createdAt = Math.max(row.createdAt, ...existing.map(other => other.createdAt + 1));
  const filterExpressions = [...groupAlternatives(existing), { ...row, createdAt }];
  const usedIndex = mode === 'SIMPLE' ? indexToKeep(state, filterExpressions, row) : undefined;
  return {
    ...state,
    filteringType: 'SIMPLE',
    filterExpressions,
    usedIndex,
    // The filter bar offers them in place of the Scan.
    usableIndexes: usableIndexesOf(state.indexes, filterExpressions),
    forceScan: !usedIndex,
  };
}

/** Rows that are joined by "OR" are put into one group, or the new row would join only the last of them. */
function groupAlternatives(rows: FilterExpression[]): FilterExpression[] {
  if (!rows.some(({ logicalEvaluation }) => logicalEvaluation === 'OR')) return rows;
  if (rows.some(({ groupStart, groupEnd }) => groupStart || groupEnd)) {
    throw new Error('This filter uses nested groups. Add the condition in the filter bar to choose its grouping.');
  }
  return rows.map((row, index) => ({
    ...row,
    ...(index === 0 && { groupStart: true }),
    ...(index === rows.length - 1 && { groupEnd: true }),
  }));
}

function indexToKeep({ usedIndex }: QueryState, rows: readonly FilterExpression[], added: FilterExpression) {
  const isUsable =
    usedIndex &&
    !rows.some(({ logicalEvaluation }) => logicalEvaluation === 'OR') &&
    !keyNamesOf(usedIndex).includes(added.attributeName);
  return isUsable ? usedIndex : undefined;
}

/** The same query by way of an index, if one finds exactly what the new row asks for. */
export function preferIndex(state: QueryState): QueryState {
  const indexed = reconcileUsedIndex({ ...state, forceScan: false });
  const isOperatorKept = indexed.filterExpressions.at(-1)?.operator === state.filterExpressions.at(-1)?.operator;
  return isOperatorKept ? indexed : state;
}
