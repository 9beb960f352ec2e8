/*
 * Reads what the items hold at the filter's path. Items without a value there are dropped, while
 * null stays, so positions in the result need not match those of the items.
 */
import { type Item, type LosslessValue, valueAtPath } from '../../../../shared/values';
import { attributePathOf } from '../../query/request/attributePath';
import type { FilterExpression } from '../../types';

/** What the items hold where the filter looks. */
export function valuesAt(row: FilterExpression, items: Iterable<Item>): LosslessValue[] {
  const path = attributePathOf(row);
  return Array.from(items, item => valueAtPath(item, path)).filter(value => value !== undefined);
}

export function textsAt(row: FilterExpression, items: Iterable<Item>): string[] {
  return valuesAt(row, items).filter(value => typeof value === 'string');
}
