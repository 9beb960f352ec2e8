import type { TableDescription } from '../../../../shared/protocol/tables';
import type { QueryState } from '../../types';
import { keyNamesOf } from '../keyFilters';
import { isFilledIn } from '../request/declaredTypes';

/**
 * The sort key of the used index, when items without it would be found by a Scan and not by a Query: an index holds no
 * item that lacks one of its keys.
 */
export function keyOfMissingItems(
  { usedIndex, filterExpressions }: QueryState,
  { KeySchema, ItemCount = 0, GlobalSecondaryIndexes = [], LocalSecondaryIndexes = [] }: TableDescription,
): string | undefined {
  const index = [...GlobalSecondaryIndexes, ...LocalSecondaryIndexes].find(
    ({ IndexName }) => IndexName === usedIndex?.IndexName,
  );
  if (!index || (index.ItemCount ?? 0) >= ItemCount) return undefined;
  const [, sortName] = keyNamesOf(index);
  const isWanted = filterExpressions.some(row => row.attributeName === sortName && isFilledIn(row));
  const isInEveryItem = KeySchema.some(({ AttributeName }) => AttributeName === sortName);
  return isWanted || isInEveryItem ? undefined : sortName;
}
