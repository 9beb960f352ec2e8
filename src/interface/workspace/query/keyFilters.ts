import type { FilterExpression, QueryIndex } from '../types';
import { isExcludingOperator, isKeyConditionOperator } from './operators';

/** The rows that make a Query on an index possible. */
export interface KeyFilters {
  partitionKey: FilterExpression;
  /** May join two rows, a lower and an upper bound. */
  sortKey?: FilterExpression | undefined;
}

/** The partition key's name and, where there is one, the sort key's. */
export function keyNamesOf(index: QueryIndex): string[] {
  return index.KeySchema.map(key => key.AttributeName);
}

/** Whether the used index compares one of its keys with the row. */
export function isKeyRow(row: FilterExpression): boolean {
  return row.queryIndexName !== undefined || row.sortQueryIndexName !== undefined;
}

/** The rows that pin the index's partition key and narrow its sort key; nothing when only a Scan finds all items. */
export function matchKeyFilters(rows: readonly FilterExpression[], index: QueryIndex): KeyFilters | undefined {
  if (!holdsAttributes(index, rows)) return undefined;
  const [partitionName, sortName] = keyNamesOf(index);
  const [partitionKey, secondPartitionKey] = rows.filter(row => row.attributeName === partitionName);
  const sortKeys = rows.filter(row => sortName !== undefined && row.attributeName === sortName);
  const required = requiredRows(rows);
  if (!partitionKey || secondPartitionKey || !pinsPartition(partitionKey)) return undefined;
  if (![partitionKey, ...sortKeys].every(row => required.has(row))) return undefined;
  if (sortKeys.length < 2) return { partitionKey, sortKey: sortKeys[0] };
  const sortKey = joinBounds(sortKeys);
  return sortKey && { partitionKey, sortKey };
}

/** The indexes whose partition key has one value in every item that the rows find. */
export function usableIndexesOf(indexes: readonly QueryIndex[], rows: readonly FilterExpression[]): QueryIndex[] {
  const pinned = [...requiredRows(rows)].filter(pinsPartition).map(row => row.attributeName);
  return indexes.filter(index => {
    const [partitionName = '', sortName] = keyNamesOf(index);
    const isUnfit = rows.some(row => row.attributeName === sortName && isOnlyForScan(row));
    return pinned.includes(partitionName) && !isUnfit && holdsAttributes(index, rows);
  });
}

/** Compared with the sort key in another way, the row would find other items, or just those that it has to leave out. */
function isOnlyForScan({ operator, attributeValue }: FilterExpression): boolean {
  return isExcludingOperator(operator) || (!isKeyConditionOperator(operator) && attributeValue !== '');
}

/** An attribute that the index does not hold would be missing in every item. */
function holdsAttributes({ attributes }: QueryIndex, rows: readonly FilterExpression[]): boolean {
  return rows.every(({ attributeName, attributePathMode }) => {
    const [name = ''] = attributePathMode === 'Literal attribute' ? [attributeName] : attributeName.split(/[.[]/);
    return !attributes || attributeName === '' || attributes.includes(name);
  });
}

/** A Query compares the partition key for equality and in no other way. */
function pinsPartition(row: FilterExpression): boolean {
  return row.operator === '=';
}

/**
 * The named rows that every found item meets: those of the key, which stand apart,
 * and those outside groups that no "OR" offers an alternative to.
 */
function requiredRows(rows: readonly FilterExpression[]): Set<FilterExpression> {
  const named = rows.filter(row => row.attributeName !== '');
  const others = named.filter(row => !isKeyRow(row));
  let openGroups = 0;
  const required = others.filter((row, position) => {
    const isGrouped = openGroups > 0 || row.groupStart || row.groupEnd;
    openGroups += Number(row.groupStart ?? false) - Number(row.groupEnd ?? false);
    const hasAlternative =
      (position > 0 && row.logicalEvaluation === 'OR') || others[position + 1]?.logicalEvaluation === 'OR';
    return !isGrouped && !hasAlternative;
  });
  return new Set([...named.filter(isKeyRow), ...required]);
}

function joinBounds(rows: readonly FilterExpression[]): FilterExpression | undefined {
  const [first] = rows;
  const from = rows.find(row => row.operator === '>=');
  const to = rows.find(row => row.operator === '<=');
  if (!first || !from || !to || rows.length > 2) return undefined;
  return { ...first, operator: 'Between', attributeValue: from.attributeValue, attributeValueTo: to.attributeValue };
}
