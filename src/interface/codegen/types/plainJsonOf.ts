import {
  type BinaryTag,
  isBinaryTag,
  isNumberTag,
  isSetTag,
  type LosslessValue,
  mapMembersOf,
} from '../../../shared/values';

const base64Of = ({ $binary }: BinaryTag): unknown => $binary;

/** The value as other programs write it. What takes the place of binary data may be nothing: then it is left out. */
export function plainJsonOf(value: LosslessValue, binaryAs = base64Of): unknown {
  if (value === null || typeof value !== 'object') return value;
  if (isNumberTag(value)) return Number(value.$number);
  if (isBinaryTag(value)) return binaryAs(value);
  const members = isSetTag(value) ? value.$set : value;
  if (Array.isArray(members)) {
    const list = members.map(member => plainJsonOf(member, binaryAs));
    return list.length > 0 && list.every(member => member === undefined) ? undefined : list;
  }
  return Object.fromEntries(
    Object.entries(mapMembersOf(value) ?? {}).map(([name, member]) => [name, plainJsonOf(member, binaryAs)]),
  );
}
