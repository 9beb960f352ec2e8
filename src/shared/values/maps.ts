import { isBinaryTag, isMapTag, isNumberTag, isSetTag, needsMapWrapper } from './tags';
import type { Item, LosslessValue } from './types';

/** The members of a map; nothing for every other value. */
export function mapMembersOf(value: LosslessValue | undefined): Item | undefined {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return undefined;
  if (isNumberTag(value) || isBinaryTag(value) || isSetTag(value)) return undefined;
  return isMapTag(value) ? value.$map : (value as Item);
}

/** The map that has these members. */
export function mapOf(members: Item): LosslessValue {
  return needsMapWrapper(members) ? { $map: members } : members;
}

/** Names such as "toString" are attributes like any other, and absent unless an item has them. */
export function ownMember(members: Item, name: string): LosslessValue | undefined {
  return Object.hasOwn(members, name) ? members[name] : undefined;
}
