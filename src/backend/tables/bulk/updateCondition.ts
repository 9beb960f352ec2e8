/*
 * Builds the condition and the attribute names that go with each update. Unless skipMissing is
 * false, it puts attribute_exists on the partition key in front of the caller's condition, because
 * an UpdateItem on an absent key would otherwise create the item.
 */
import type { BulkUpdateStart } from '../../../shared/protocol/tableTools';
import { inParentheses } from './inParentheses';

const PLACEHOLDER = '#sorvanta_pk';

/** The condition of each update with the names of its expressions. Unless told otherwise, no item is created. */
export function updateCondition(
  { ConditionExpression = '', ExpressionAttributeNames: names = {}, skipMissing = true }: Partial<BulkUpdateStart>,
  partitionKey: string,
) {
  const wanted = ConditionExpression.trim();
  if (!skipMissing) return requestMembers(wanted, names);
  const placeholder = freePlaceholder(names, partitionKey);
  const exists = `attribute_exists(${placeholder})`;
  return requestMembers(wanted ? `${exists} AND ${inParentheses(wanted)}` : exists, {
    ...names,
    [placeholder]: partitionKey,
  });
}

/**
 * A placeholder already mapped to the same attribute is reused. If names maps #sorvanta_pk to
 * another attribute, the result is #sorvanta_pk_2, then _3, so the caller's own mapping is not
 * overwritten.
 */
function freePlaceholder(names: Record<string, string>, name: string): string {
  let placeholder = PLACEHOLDER;
  const isTaken = () => Object.hasOwn(names, placeholder) && names[placeholder] !== name;
  for (let number = 2; isTaken(); number++) placeholder = `${PLACEHOLDER}_${number}`;
  return placeholder;
}

/** DynamoDB refuses members that are empty. */
function requestMembers(ConditionExpression: string, ExpressionAttributeNames: Record<string, string>) {
  return {
    ...(ConditionExpression && { ConditionExpression }),
    ...(Object.keys(ExpressionAttributeNames).length > 0 && { ExpressionAttributeNames }),
  };
}
