import type { Item } from '../../../shared/values';
import type { TableSchema } from './types';

/** The known names, then those that the items add; the same list when they add none. */
export function addAttributeNames(known: string[], items: Iterable<Item>): string[] {
  const names = new Set(known);
  for (const item of items) for (const name of Object.keys(item)) names.add(name);
  return names.size === known.length ? known : [...names];
}

export function keyAttributeNames(schema: TableSchema | undefined): string[] {
  return schema?.KeySchema.map(key => key.AttributeName) ?? [];
}
