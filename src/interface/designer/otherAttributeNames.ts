import type { DesignerModel } from './model';

/** The attributes that are neither a key of an index nor the entity type, in the order of their first items. */
export function otherAttributeNames(
  names: readonly string[],
  { indexes, entityTypeAttributeName }: Pick<DesignerModel, 'indexes' | 'entityTypeAttributeName'>,
): string[] {
  const keys = new Set(indexes.flatMap(({ hash, sort }) => [hash, sort]));
  return names.filter(name => name !== entityTypeAttributeName && !keys.has(name));
}
