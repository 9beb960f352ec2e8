import type { ExpressionMembers } from '../../../../shared/protocol/tables';
import type { Item, LosslessValue } from '../../../../shared/values';
import { diffAttributes } from '../../updates/diffAttributes';

/** DynamoDB takes 300 operators in an expression; each comparison needs two with its AND. */
const MAX_COMPARISONS = 149;

const MAX_WITH_MISSING = 100;

/** Nor does DynamoDB take a longer expression, in characters. */
export const MAX_EXPRESSION_LENGTH = 4096;

/** Longer values that an edit leaves as they are need not be sent only to be compared. */
const MAX_CHARACTERS = 200_000;

/** For an attribute that must still be there, whatever its value is by now. */
export const ANY_VALUE = Symbol('any value');

/** An attribute and the value that it must still have; without a value it must still be absent. */
export type ExpectedAttribute = readonly [name: string, value: LosslessValue | typeof ANY_VALUE | undefined];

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
    const condition = conditionOf(placeholder, value);
    const longer = `${expression} AND ${condition}`;
    if (longer.length > MAX_EXPRESSION_LENGTH) break;
    expression = longer;
    names[`#${placeholder}`] = name;
    if (value !== undefined && value !== ANY_VALUE) values[`:${placeholder}`] = value;
  }
  return {
    ConditionExpression: expression,
    ExpressionAttributeNames: names,
    // DynamoDB refuses an empty one.
    ...(Object.keys(values).length > 0 && { ExpressionAttributeValues: values }),
  };
}

function conditionOf(placeholder: string, value: ExpectedAttribute[1]): string {
  if (value === undefined) return `attribute_not_exists(#${placeholder})`;
  return value === ANY_VALUE ? `attribute_exists(#${placeholder})` : `#${placeholder} = :${placeholder}`;
}

/** What an edit changes, as it must still be in the table: an attribute that the edit adds must still be absent. */
function changedAttributes(stored: Item, image: Item, keyNames: readonly string[]): ExpectedAttribute[] {
  return diffAttributes(stored, image)
    .filter(({ attribute }) => !keyNames.includes(attribute))
    .map(({ attribute, before }) => [attribute, before]);
}

/** All that is known of the item, as the user saw it. Where there is no room for that, the changed attributes come first. */
export function seenAttributes(
  stored: Item,
  image: Item,
  keyNames: readonly string[],
  known = stored,
): ExpectedAttribute[] {
  const changed = changedAttributes(stored, image, keyNames);
  const changedNames = new Set(changed.map(([name]) => name));
  const others = Object.entries(known).filter(([name]) => !keyNames.includes(name) && !changedNames.has(name));
  return [...changed, ...others];
}

/**
 * What other items of the table have and this one lacks. Somebody may be adding it while the item is deleted, and DynamoDB
 * cannot be told that there must be nothing else. Only as many as leave room to spare.
 */
export function missingAttributes(
  stored: Item,
  seen: readonly ExpectedAttribute[],
  tableNames: readonly string[],
): ExpectedAttribute[] {
  const known = new Set([...Object.keys(stored), ...seen.map(([name]) => name)]);
  const missing = tableNames.filter(name => !known.has(name));
  return missing.slice(0, Math.max(0, MAX_WITH_MISSING - seen.length)).map(name => [name, undefined]);
}

/** The item as the user saw it, for an edit that leaves the other attributes as they are: long ones are not compared. */
export function comparedAttributes(
  stored: Item,
  image: Item,
  keyNames: readonly string[],
  known = stored,
): ExpectedAttribute[] {
  const seen = seenAttributes(stored, image, keyNames, known);
  const isTooLong = JSON.stringify(seen).length > MAX_CHARACTERS;
  return isTooLong ? changedAttributes(stored, image, keyNames) : seen;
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
