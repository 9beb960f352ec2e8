import type { ExpressionMembers } from '../../../../shared/protocol/tables';
import type { Item, LosslessValue } from '../../../../shared/values';
import { diffAttributes } from '../../updates/diffAttributes';

/** DynamoDB takes 300 operators in an expression; each comparison needs two with its AND. */
const MAX_COMPARISONS = 149;

/** Nor does DynamoDB take a longer expression, in characters. */
const MAX_EXPRESSION_LENGTH = 4096;

/** Longer values are not sent a second time only to be compared. */
const MAX_CHARACTERS = 200_000;

/** An attribute and the value that it must still have; without a value it must still be absent. */
export type ExpectedAttribute = readonly [name: string, value: LosslessValue | undefined];

/** Lets a write through only when the item exists and is as expected. */
export function guardWith(
  partitionKey: string,
  prefix: string,
  expected: readonly ExpectedAttribute[],
): ExpressionMembers {
  let expression = 'attribute_exists(#pk)';
  const names: Record<string, string> = { '#pk': partitionKey };
  const values: Item = {};
  for (const [index, [name, value]] of expected.slice(0, MAX_COMPARISONS).entries()) {
    const placeholder = `${prefix}${index}`;
    const condition =
      value === undefined ? `attribute_not_exists(#${placeholder})` : `#${placeholder} = :${placeholder}`;
    const longer = `${expression} AND ${condition}`;
    if (longer.length > MAX_EXPRESSION_LENGTH) break;
    expression = longer;
    names[`#${placeholder}`] = name;
    if (value !== undefined) values[`:${placeholder}`] = value;
  }
  return {
    ConditionExpression: expression,
    ExpressionAttributeNames: names,
    // DynamoDB refuses an empty one.
    ...(Object.keys(values).length > 0 && { ExpressionAttributeValues: values }),
  };
}

/** Lets a write through only when the table still holds these attributes of an edited item. */
export function guardEdit(partitionKey: string, expected: readonly ExpectedAttribute[]): ExpressionMembers {
  const guard = guardWith(partitionKey, 'o', expected);
  const isTooLong = JSON.stringify(guard.ExpressionAttributeValues ?? {}).length > MAX_CHARACTERS;
  return isTooLong ? guardWith(partitionKey, 'o', []) : guard;
}

/** The attributes of the item beside its key. Where there is no room for all, the changed ones come first. */
export function expectedAttributes(stored: Item, changed: Item, keyNames: readonly string[]): ExpectedAttribute[] {
  const attributes = Object.entries(stored).filter(([name]) => !keyNames.includes(name));
  if (attributes.length <= MAX_COMPARISONS) return attributes;
  const changedNames = new Set(diffAttributes(stored, changed).map(({ attribute }) => attribute));
  return attributes.toSorted(([a], [b]) => Number(changedNames.has(b)) - Number(changedNames.has(a)));
}

/** Lets a write through only when no item has its key. */
export function guardInsert(keyNames: readonly string[]): ExpressionMembers {
  const [partitionKey = '', sortKey] = keyNames;
  const isAbsent = 'attribute_not_exists(#pk)';
  return {
    ConditionExpression: sortKey ? `${isAbsent} AND attribute_not_exists(#sk)` : isAbsent,
    ExpressionAttributeNames: { '#pk': partitionKey, ...(sortKey && { '#sk': sortKey }) },
  };
}
