import { isBinaryTag, isNumberTag, isSetTag, type LosslessValue, mapMembersOf } from '../../../shared/values';

/** The value as other programs write it. */
export function plainJsonOf(value: LosslessValue): unknown {
  if (value === null || typeof value !== 'object') return value;
  if (isNumberTag(value)) return Number(value.$number);
  if (isBinaryTag(value)) return value.$binary;
  if (isSetTag(value)) return value.$set.map(plainJsonOf);
  if (Array.isArray(value)) return value.map(plainJsonOf);
  return Object.fromEntries(
    Object.entries(mapMembersOf(value) ?? {}).map(([name, member]) => [name, plainJsonOf(member)]),
  );
}
