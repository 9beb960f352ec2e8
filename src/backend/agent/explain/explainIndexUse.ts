/*
 * Decides whether a parsed key condition can be a query of given keys, and words the explanation
 * of such a query. `fits` comes first: `explainIndexUse` relies on it and states the equality on
 * the partition key without checking again. Its warnings go into the caller's array and are not
 * part of what it returns.
 */
import type { ExplainRequest, Explanation, KeyConditionParts, KeySchemaCandidate } from './types';

export function labelOf({ kind, name }: KeySchemaCandidate): string {
  return kind === 'table' ? 'table' : `${kind} ${name}`;
}

/** Whether a condition can be a query of these keys. */
export function fits({ partitionKey, sortKey }: KeySchemaCandidate, { equality, range }: KeyConditionParts): boolean {
  // With the keys pk and sk, `pk = :p AND sk > :s` fits, while a further `name = :n` does not, and
  // neither does a range on pk. Without a sort key no range fits. An empty partition key stands
  // for a schema that lacks one and is refused.
  return (
    partitionKey !== '' &&
    equality.includes(partitionKey) &&
    equality.every(name => name === partitionKey || name === sortKey) &&
    range.every(name => name === sortKey)
  );
}

/** What a query of these keys does, with the warnings that belong to it. */
export function explainIndexUse(
  chosen: KeySchemaCandidate,
  { equality, range }: KeyConditionParts,
  { filterExpression }: ExplainRequest,
  others: readonly KeySchemaCandidate[],
  warnings: string[],
): Explanation {
  const { name, kind, partitionKey, sortKey, projection } = chosen;
  // An equality on the sort key narrows as much as a range does, so both lists are searched.
  const isNarrowed = sortKey !== undefined && [...equality, ...range].includes(sortKey);
  if (kind === 'GSI') {
    warnings.push('Global secondary indexes are eventually consistent; ConsistentRead is not supported.');
    if (projection && projection !== 'ALL') {
      warnings.push(
        `Index ${name} projects ${projection}; attributes outside the projection are not returned and cannot be filtered on.`,
      );
    }
  }
  if (filterExpression) {
    warnings.push(
      'The FilterExpression runs after the key condition selected the items; it reduces the returned items, not the consumed capacity.',
    );
  }
  // The caller passes an empty list when the request named its index, since there is nothing left
  // to choose then.
  if (others.length > 0) {
    warnings.push(`Also usable: ${others.map(labelOf).join(', ')}. Pass indexName to pick one explicitly.`);
  }
  const schema = kind === 'table' ? 'The base table' : labelOf(chosen);
  return {
    operation: 'Query',
    index: kind === 'table' ? null : name,
    indexKind: kind,
    reason: `${schema} has partition key "${partitionKey}" which the condition constrains with equality${narrowing(sortKey, isNarrowed)}.`,
    costNote:
      `Query reads only the matching partition${isNarrowed ? ' range' : ''}: cost is ~0.5 RCU per 4 KB of items read ` +
      '(eventually consistent, 1 RCU strongly consistent), paginated at 1 MB. Use limit and exclusiveStartKey to page.',
  };
}

function narrowing(sortKey: string | undefined, isNarrowed: boolean): string {
  // Continues the sentence of `reason`, hence the leading space or semicolon; keys without a sort
  // key add nothing.
  if (!sortKey) return '';
  return isNarrowed
    ? ` and sort key "${sortKey}" which narrows the range`
    : `; the sort key "${sortKey}" is not constrained, so every item of the partition is read`;
}
