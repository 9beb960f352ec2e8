import {
  type AttributeType,
  attributeTypeOf,
  type Item,
  type ItemPath,
  type LosslessValue,
  valueAtPath,
} from '../../../shared/values';
import type { ItemList } from '../../state/tabs';

/** So many items tell what an attribute holds. */
export const TYPE_SAMPLE = 1000;

export const TYPE_PLURALS: Record<AttributeType, string> = {
  S: 'texts',
  N: 'numbers',
  B: 'binary values',
  BOOL: 'true or false',
  NULL: 'NULL',
  L: 'lists',
  M: 'maps',
  SS: 'sets of texts',
  NS: 'sets of numbers',
  BS: 'sets of binary values',
};

/** How many values of each type lie at the path in the items. */
export function countTypes<Type>(
  items: Iterable<Item>,
  path: ItemPath,
  typeOf: (value: LosslessValue) => Type,
): Map<Type, number> {
  const counts = new Map<Type, number>();
  for (const item of items) {
    const value = valueAtPath(item, path);
    if (value === undefined) continue;
    const type = typeOf(value);
    counts.set(type, (counts.get(type) ?? 0) + 1);
  }
  return counts;
}

/** The type that nearly all items have at the path, as far as they were seen. */
export type TypeAtPath = (path: ItemPath) => AttributeType | undefined;

/** Of all values, so many at least have the common type. */
const COMMON_SHARE = 0.9;

/**
 * The type that all values at the path have, but for a few strays. NULL says nothing about the others. Where the rows have
 * no value, `earlier` ones tell.
 */
export function commonTypeOf(rows: ItemList, path: ItemPath, earlier?: ItemList): AttributeType | undefined {
  const counts = countTypes(rows.slice(0, TYPE_SAMPLE), path, attributeTypeOf);
  counts.delete('NULL');
  if (counts.size === 0) return earlier && commonTypeOf(earlier, path);
  const total = [...counts.values()].reduce((sum, count) => sum + count, 0);
  return [...counts].find(([, count]) => count >= total * COMMON_SHARE)?.[0];
}
