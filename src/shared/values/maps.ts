import { isRecord } from './isRecord';
import { isBinaryTag, isMapTag, isNumberTag, isSetTag, isValueTag, needsMapWrapper } from './tags';
import type { Item, LosslessValue } from './types';

/** The members of a map; nothing for every other value. */
export function mapMembersOf(value: LosslessValue | undefined): Item | undefined {
  if (typeof value !== 'object' || value === null || Array.isArray(value)) return undefined;
  if (isNumberTag(value) || isBinaryTag(value) || isSetTag(value)) return undefined;
  return isMapTag(value) ? value.$map : (value as Item);
}

/** Whether a value is a map that stands there as it is, without a tag around it. */
export function isPlainMap(value: LosslessValue): value is Item {
  return isRecord(value) && !isValueTag(value);
}

/** The map that has these members. */
export function mapOf(members: Item): LosslessValue {
  return needsMapWrapper(members) ? { $map: members } : members;
}

/** Names such as "toString" are attributes like any other, and absent unless an item has them. */
export function ownMember(members: Item, name: string): LosslessValue | undefined {
  return Object.hasOwn(members, name) ? members[name] : undefined;
}
