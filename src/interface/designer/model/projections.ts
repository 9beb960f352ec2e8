import type { DesignerIndex, Projection } from './types';

const PROJECTIONS: ReadonlySet<unknown> = new Set<Projection>(['ALL', 'KEYS_ONLY', 'INCLUDE']);

export function isProjection(value: unknown): value is Projection {
  return PROJECTIONS.has(value);
}

/** What an index holds of every item, as DynamoDB writes it. */
export function toDynamoProjection({ projection = 'ALL', projectedAttributes = [] }: DesignerIndex) {
  return {
    ProjectionType: projection,
    ...(projection === 'INCLUDE' && { NonKeyAttributes: [...projectedAttributes] }),
  };
}
