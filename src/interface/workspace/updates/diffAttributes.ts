/*
 * Compares two images of an item attribute by attribute and reports each difference once, names of
 * the earlier image first, then those only the later one has.
 */
import { attributeValuesEqual, type Item, type LosslessValue, ownMember } from '../../../shared/values';

export interface AttributeChange {
  attribute: string;
  type: 'added' | 'removed' | 'changed';
  before?: LosslessValue | undefined;
  after?: LosslessValue | undefined;
}

/** The attributes in which two images of an item differ; an absent image has none. */
export function diffAttributes(before: Item = {}, after: Item = {}): AttributeChange[] {
  const names = new Set([...Object.keys(before), ...Object.keys(after)]);
  return [...names].flatMap(
    attribute => changeOf(attribute, ownMember(before, attribute), ownMember(after, attribute)) ?? [],
  );
}

function changeOf(
  attribute: string,
  before: LosslessValue | undefined,
  after: LosslessValue | undefined,
): AttributeChange | undefined {
  // Equality comes first, so that 1 and { $number: '1e0' }, or a set in another order, give no
  // change.
  if (attributeValuesEqual(before, after)) return undefined;
  // Only undefined means absent; null is a value, so losing a null attribute is reported as
  // removed.
  if (before === undefined) return { attribute, type: 'added', after };
  if (after === undefined) return { attribute, type: 'removed', before };
  return { attribute, type: 'changed', before, after };
}
