/*
 * Finds the one type that all members of a set share, and throws for an empty, mixed or repeating
 * set. Sets of distinct strings are settled at once; all others go member by member, collecting
 * types and identities.
 */
import { DynamoValueError } from './DynamoValueError';
import { canonicalNumber } from './numbers';
import { isBinaryTag, isNumberTag } from './tags';
import type { LosslessValue, SetTag } from './types';

export type SetType = 'SS' | 'NS' | 'BS';

/** The DynamoDB type of a set; fails when DynamoDB would refuse the set. */
export function setTypeOf({ $set: members }: SetTag): SetType {
  if (members.length === 0) throw new DynamoValueError('DynamoDB sets cannot be empty.');
  // Repeated strings fail the size check and reach the loop, which reports them.
  if (members.every(member => typeof member === 'string') && new Set(members).size === members.length) return 'SS';
  const identities = new Set<string>();
  const types = new Set<SetType>();
  for (const member of members) {
    const { type, identity } = describeMember(member);
    // The type in front keeps the text "1" and the number 1 apart, so `[1, "1"]` fails as mixed,
    // not as repeated.
    if (identities.has(type + identity)) throw new DynamoValueError('Set members must be unique.');
    identities.add(type + identity);
    types.add(type);
  }
  const [type, otherType] = types;
  if (!type || otherType) {
    throw new DynamoValueError('Set members must all be strings, all numbers, or all binary values.');
  }
  return type;
}

function describeMember(member: LosslessValue): { type: SetType; identity: string } {
  if (typeof member === 'string') return { type: 'SS', identity: member };
  if (typeof member === 'number' || isNumberTag(member)) return { type: 'NS', identity: canonicalNumber(member) };
  if (isBinaryTag(member)) return { type: 'BS', identity: member.$binary };
  throw new DynamoValueError('Set members must all be strings, numbers, or binary values.');
}
