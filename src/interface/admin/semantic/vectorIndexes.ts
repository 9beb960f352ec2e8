import type { VectorIndexDescription, VectorSearchFilter } from '../../../shared/protocol/tableTools';
import { attributeTypeOf, displayValue, type Item, type LosslessValue, ownMember } from '../../../shared/values';

export type SearchSchemaElement = NonNullable<VectorIndexDescription['SearchSchema']>[number];

/** Whether searches find everything in it. */
export function isUsable({ IndexStatus, Backfilling }: VectorIndexDescription): boolean {
  return IndexStatus === 'ACTIVE' && !Backfilling;
}

/** The vector by which the index knows an item. Nothing when it has none, or one of another length. */
export function vectorOfItem(item: Item | undefined, index: VectorIndexDescription): LosslessValue[] | undefined {
  const vector = item && ownMember(item, index.VectorAttribute?.AttributeName ?? '');
  return Array.isArray(vector) && vector.length === index.Dimensions ? vector : undefined;
}

/** Filters that lead to the partition in which an item stands. */
export function partitionFiltersOf(item: Item | undefined, { SearchSchema = [] }: VectorIndexDescription) {
  return SearchSchema.flatMap(({ AttributeName: attribute, SearchSchemaElementType }): VectorSearchFilter[] => {
    if (!item || !attribute || SearchSchemaElementType !== 'HASH') return [];
    const value = ownMember(item, attribute);
    const type = attributeTypeOf(value);
    return type === 'S' || type === 'N' || type === 'B' ? [{ attribute, type, value: displayValue(value) }] : [];
  });
}

export function distanceDescription({ DistanceFunction }: VectorIndexDescription): string {
  if (DistanceFunction === 'DOT_PRODUCT') return 'Dot product, higher is closer';
  return `${DistanceFunction === 'EUCLIDEAN' ? 'Euclidean' : 'Cosine'} distance, lower is closer`;
}
