import { isRecord } from './isRecord';
import { canonicalNumber, numberText } from './numbers';
import type { UnknownMembers } from './tags';

/** JSON text that is the same for the same content: members stand in the order of their names. Empty for nothing. */
export function canonicalJson(value: unknown): string {
  return writeCanonical(value) ?? '';
}

function writeCanonical(value: unknown): string | undefined {
  if (typeof value === 'bigint') return `{"$number":"${value}"}`;
  if (Array.isArray(value)) return `[${value.map(element => writeCanonical(element) ?? 'null').join(',')}]`;
  if (!isRecord(value) || typeof value.toJSON === 'function') return JSON.stringify(value);
  const members: string[] = [];
  for (const name of Object.keys(value).sort()) {
    const text = writeCanonical(value[name]);
    if (text !== undefined) members.push(`${JSON.stringify(name)}:${text}`);
  }
  return `{${members.join(',')}}`;
}

/** One text for an item's key, however its numbers are written and its members ordered. */
export function keyFingerprint(key: UnknownMembers): string {
  const members = { ...key };
  for (const name in members) {
    const value = members[name];
    if (numberText(value) !== undefined) members[name] = { $number: canonicalNumber(value) };
  }
  return canonicalJson(members);
}
