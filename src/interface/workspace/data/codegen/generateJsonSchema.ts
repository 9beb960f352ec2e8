import { createSchema } from 'genson-js';
import {
  type Item,
  isBinaryTag,
  isNumberTag,
  isSetTag,
  type LosslessValue,
  mapMembersOf,
} from '../../../../shared/values';

/** What a program may expect of a list of such items. */
export function generateJsonSchema(items: readonly Item[]): string {
  return JSON.stringify(createSchema(items.map(item => plainJsonOf({ $map: item }))), null, 2);
}

/** The value as other programs write it. */
function plainJsonOf(value: LosslessValue): unknown {
  if (value === null || typeof value !== 'object') return value;
  if (isNumberTag(value)) return Number(value.$number);
  if (isBinaryTag(value)) return value.$binary;
  if (isSetTag(value)) return value.$set.map(plainJsonOf);
  if (Array.isArray(value)) return value.map(plainJsonOf);
  return Object.fromEntries(
    Object.entries(mapMembersOf(value) ?? {}).map(([name, member]) => [name, plainJsonOf(member)]),
  );
}
