import type { AttributeValue } from '@aws-sdk/client-dynamodb';
import type { VectorIndexDescription } from '../../../../shared/protocol/tableTools';
import { isNumberTag, NUMBER_PATTERN } from '../../../../shared/values';

const MAX_DIMENSIONS = 4096;

/** Checks a vector against the index that it is to be searched in, and rounds its elements as the index does. */
export function toSearchVector(
  values: unknown,
  { Dimensions, DistanceFunction }: Pick<VectorIndexDescription, 'Dimensions' | 'DistanceFunction'>,
): number[] {
  if (!Array.isArray(values) || values.length !== Dimensions || values.length < 1 || values.length > MAX_DIMENSIONS) {
    throw new Error(`This index requires exactly ${Dimensions} vector dimensions.`);
  }
  const vector = values.map(value => Math.fround(toNumber(value)));
  if (!vector.every(Number.isFinite)) throw new Error('Every vector element must be a finite 32-bit number.');
  if (DistanceFunction === 'COSINE' && vector.every(element => element === 0)) {
    throw new Error('Cosine search requires a non-zero vector.');
  }
  return vector;
}

/** Whether the program can search an index that is described like this. */
export function isSearchable({ Dimensions = 0, DistanceFunction }: VectorIndexDescription): boolean {
  const isLengthKnown = Number.isInteger(Dimensions) && Dimensions >= 1 && Dimensions <= MAX_DIMENSIONS;
  return isLengthKnown && ['COSINE', 'EUCLIDEAN', 'DOT_PRODUCT'].includes(DistanceFunction ?? '');
}

export function toVectorAttribute(vector: readonly number[]): AttributeValue[] {
  return vector.map(element => ({ N: String(element) }));
}

function toNumber(value: unknown): number {
  if (typeof value === 'number') return value;
  return isNumberTag(value) && NUMBER_PATTERN.test(value.$number) ? Number(value.$number) : Number.NaN;
}
