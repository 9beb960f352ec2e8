import { type AttributeType, type Item, type ItemPath, type LosslessValue, valueAtPath } from '../../../shared/values';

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

/** The types of everything that lies at the path in the items. */
export function heldTypes<Type>(
  items: Iterable<Item>,
  path: ItemPath,
  typeOf: (value: LosslessValue) => Type,
): Set<Type> {
  const types = new Set<Type>();
  for (const item of items) {
    const value = valueAtPath(item, path);
    if (value !== undefined) types.add(typeOf(value));
  }
  return types;
}
