import { isNumberTag, isSetTag, type LosslessValue, type SetTag, valueIdentity } from '../values';
import { addDecimalNumbers } from './addDecimalNumbers';
import { UnsupportedUpdateError } from './UnsupportedUpdateError';

/** What ADD leaves of a value, which may be absent: a greater number or a larger set. */
export function addToValue(existing: LosslessValue | undefined, added: LosslessValue): LosslessValue {
  if (typeof added === 'number' || isNumberTag(added)) return addDecimalNumbers(existing ?? 0, added);
  if (!isSetTag(added)) throw new UnsupportedUpdateError('ADD accepts a number or a set.');
  const members = membersOfSet(existing);
  return { $set: [...members, ...without(added.$set, members)] };
}

/** What DELETE leaves of a set; nothing when no member is left, because DynamoDB has no empty sets. */
export function deleteFromValue(existing: LosslessValue | undefined, deleted: LosslessValue): SetTag | undefined {
  if (!isSetTag(deleted)) throw new UnsupportedUpdateError('DELETE accepts a set.');
  const left = without(membersOfSet(existing), deleted.$set);
  return left.length > 0 ? { $set: left } : undefined;
}

function membersOfSet(value: LosslessValue | undefined): LosslessValue[] {
  if (value === undefined) return [];
  if (!isSetTag(value)) throw new UnsupportedUpdateError('A set operation was applied to a value that is not a set.');
  return value.$set;
}

function without(members: LosslessValue[], excluded: LosslessValue[]): LosslessValue[] {
  const identities = new Set(excluded.map(valueIdentity));
  return members.filter(member => !identities.has(valueIdentity(member)));
}
