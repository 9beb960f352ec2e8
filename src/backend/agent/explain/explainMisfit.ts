/*
 * Explains a key condition that fits no usable keys: the result is a Scan, but the reason says how
 * to get a Query where one is near. Candidates whose partition key is constrained by equality are
 * collected, the nearest is picked, and `wayToQuery` names what has to move. If there is none,
 * `noPartitionKey` says so.
 */
import { labelOf } from './explainIndexUse';
import { fullScanCostNote } from './fullScanCostNote';
import type { Explanation, KeyConditionParts, KeySchemaCandidate, QueryExplanation } from './types';

interface Misfit {
  expression: string;
  condition: KeyConditionParts;
  named: KeySchemaCandidate | undefined;
}

/** Why a condition can be no query as it stands, and how most of it still can. */
export function explainMisfit(
  { expression, condition, named }: Misfit,
  { candidates, tableStats }: Pick<QueryExplanation, 'candidates' | 'tableStats'>,
): Explanation {
  // The named index goes first so that it wins among equals. It then occurs twice, which does not
  // matter to a search for the first match.
  const constrained = (named ? [named, ...candidates] : candidates).filter(
    ({ partitionKey }) => partitionKey !== '' && condition.equality.includes(partitionKey),
  );
  // Keys that the condition fits entirely come before the named index. For `pk = :p AND sk = :s`
  // on byDate (pk, date), byDate has sk left over and the table nothing, so the table is chosen.
  const nearest = constrained.find(candidate => otherNames(candidate, condition).length === 0) ?? constrained[0];
  return {
    operation: 'Scan',
    index: null,
    reason: `${nearest ? wayToQuery(nearest, condition) : noPartitionKey(expression)} Available key schemas — ${keysOf(candidates)}.`,
    costNote: fullScanCostNote(tableStats.itemCount, tableStats.tableSizeBytes, 'the table'),
  };
}

function noPartitionKey(expression: string): string {
  return (
    `No key schema has its partition key equality-constrained by "${expression}", so this condition cannot be a Query. ` +
    'As a Scan it must become a FilterExpression.'
  );
}

/** Without this, an agent would read a whole table for what a part of it answers. */
function wayToQuery(candidate: KeySchemaCandidate, condition: KeyConditionParts): string {
  const place = candidate.kind === 'table' ? 'the table' : labelOf(candidate);
  const others = otherNames(candidate, condition);
  if (others.length === 0) return `The condition fits the keys of ${place}, not those of the named index.`;
  const names = others.map(name => `"${name}"`).join(', ');
  return `Only keys can stand in a key condition: move ${names} to the FilterExpression, and the rest is a Query of ${place}.`;
}

/**
 * What the keys cannot take: for pk and sk, `pk = :p AND name = :n AND age > :a` leaves name and
 * age. A range on the partition key stays in the list too, as only an equality may constrain it.
 */
function otherNames({ partitionKey, sortKey }: KeySchemaCandidate, { equality, range }: KeyConditionParts): string[] {
  return [...equality.filter(name => name !== partitionKey), ...range].filter(name => name !== sortKey);
}

function keysOf(candidates: readonly KeySchemaCandidate[]): string {
  return candidates
    .map(candidate => {
      const { partitionKey, sortKey } = candidate;
      return `${labelOf(candidate)}: ${partitionKey}${sortKey ? ` + ${sortKey}` : ''}`;
    })
    .join('; ');
}
