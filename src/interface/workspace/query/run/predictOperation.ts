import { partiqlName, partiqlStatementKind, partiqlTarget, partiqlTokens } from '../../../../shared/text/partiql';
import { parseTablePath } from '../../../../shared/text/tablePath';
import type { FilteringType } from '../../../state/tabs';
import type { QueryIndex, QueryState } from '../../types';
import { keyNamesOf, matchKeyFilters } from '../keyFilters';
import { TABLE_KEY } from '../request/tableIndexes';

/** How the service will find the items; it decides about the price. */
export function predictOperation(mode: FilteringType, state: QueryState): 'QUERY' | 'SCAN' | 'UNKNOWN' {
  switch (mode) {
    case 'SIMPLE':
      return state.usedIndex && matchKeyFilters(state.filterExpressions, state.usedIndex) ? 'QUERY' : 'SCAN';
    case 'QUERY':
      return predictRawQuery(state);
    case 'SQL':
      return predictStatement(state);
  }
}

/** The index that the statement reads, when it also pins its partition key. */
export function indexUsedBySql(sql: string, indexes: readonly QueryIndex[]): QueryIndex | undefined {
  const { indexName = TABLE_KEY } = partiqlTarget(sql) ?? {};
  return indexesPinnedBySql(sql, indexes).find(({ IndexName }) => IndexName === indexName);
}

/** The indexes whose partition key has one of a few given values in every item that the statement finds. */
export function indexesPinnedBySql(sql: string, indexes: readonly QueryIndex[]): QueryIndex[] {
  const alternatives = splitAlternatives(whereClause(sql)).map(pinnedNames);
  return indexes.filter(index => alternatives.every(names => names.includes(keyNamesOf(index)[0]!)));
}

function predictRawQuery({ rawQuery, tablePath }: QueryState): 'QUERY' | 'SCAN' | 'UNKNOWN' {
  try {
    const { KeyConditionExpression, TableName } = JSON.parse(rawQuery || '{}') ?? {};
    if (KeyConditionExpression) return 'QUERY';
    return isOtherTable(TableName, tablePath) ? 'UNKNOWN' : 'SCAN';
  } catch {
    return 'UNKNOWN';
  }
}

function predictStatement({ sqlQuery, indexes, tablePath }: QueryState): 'QUERY' | 'SCAN' | 'UNKNOWN' {
  const isForeign = isOtherTable(partiqlTarget(sqlQuery)?.tableName, tablePath);
  if (partiqlStatementKind(sqlQuery) !== 'select' || isForeign) return 'UNKNOWN';
  return indexUsedBySql(sqlQuery, indexes) ? 'QUERY' : 'SCAN';
}

/** The keys and the size of another table are not known here. */
function isOtherTable(name: string | undefined, tablePath: string | undefined): boolean {
  return name !== undefined && tablePath !== undefined && name !== parseTablePath(tablePath).tableName;
}

function whereClause(sql: string): string[] {
  const tokens = partiqlTokens(sql);
  const find = (words: string[], start = 0) =>
    tokens.findIndex((token, position) => position >= start && words.includes(token.toUpperCase()));
  const start = find(['WHERE']);
  if (start < 0) return [];
  const end = find(['ORDER', ';'], start);
  return tokens.slice(start + 1, end < 0 ? undefined : end);
}

/** The parts between the "OR"s that stand outside all brackets. */
function splitAlternatives(clause: readonly string[]): string[][] {
  const parts: string[][] = [[]];
  let depth = 0;
  for (const token of clause) {
    if (token === '(') depth++;
    if (token === ')') depth--;
    if (depth === 0 && token.toUpperCase() === 'OR') parts.push([]);
    else parts.at(-1)?.push(token);
  }
  return parts;
}

/** A Query needs "=" or "IN" and values; every other comparison of the key reads the whole table. */
function pinnedNames(condition: readonly string[]): string[] {
  return condition.flatMap((token, position) => {
    const [operator = '', operand = ''] = condition.slice(position + 1);
    const isOtherName = /^["a-z_]/i.test(operand);
    const isCompared = operator.toUpperCase() === 'IN' || (operator === '=' && !isOtherName);
    const isWhole = !['.', 'NOT'].includes(condition[position - 1]?.toUpperCase() ?? '');
    return (isCompared && isWhole && partiqlName(token)) || [];
  });
}
