import { mapMembersOf } from './maps';
import { canonicalNumber } from './numbers';
import { isNumberTag, isSetTag } from './tags';
import type { LosslessValue } from './types';

/** One text for values that DynamoDB holds as the same, however numbers are written and members of sets ordered. */
export function valueIdentity(value: LosslessValue): string {
  if (typeof value === 'number' || isNumberTag(value)) return canonicalNumber(value);
  if (isSetTag(value)) return `set[${value.$set.map(valueIdentity).sort()}]`;
  if (Array.isArray(value)) return `[${value.map(valueIdentity)}]`;
  const members = mapMembersOf(value);
  if (!members) return JSON.stringify(value);
  const names = Object.keys(members).sort();
  return `{${names.map(name => `${JSON.stringify(name)}:${valueIdentity(members[name]!)}`)}}`;
}

/** Whether DynamoDB would hold two values as the same. Nothing equals only nothing. */
export function attributeValuesEqual(a: LosslessValue | undefined, b: LosslessValue | undefined): boolean {
  if (a === b) return true;
  return a !== undefined && b !== undefined && valueIdentity(a) === valueIdentity(b);
}
