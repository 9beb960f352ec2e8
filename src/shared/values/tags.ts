import { isRecord } from './isRecord';
import type { BinaryTag, MapTag, NumberTag, SetTag } from './types';

/** Number text as DynamoDB takes it, without blanks around it. */
export const NUMBER_PATTERN = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:[eE][+-]?\d+)?$/;

const TAG_NAMES = new Set(['$number', '$binary', '$set', '$map', '$dynamodbNumber', '$dynamodbSet']);
const DOLLAR = 36;

export type UnknownMembers = { [name: string]: unknown };

/** Whether an object is no instance of a class, so that only its members count. */
export function isPlain(value: object): boolean {
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** The name of an object's only member; nothing when it has none or several. */
export function onlyMemberOf(members: object): string | undefined {
  let only: string | undefined;
  for (const name in members) {
    if (only !== undefined) return undefined;
    only = name;
  }
  return only;
}

function isTag(value: unknown, name: string): value is UnknownMembers {
  return isRecord(value) && onlyMemberOf(value) === name;
}

export function isNumberTag(value: unknown): value is NumberTag {
  return isTag(value, '$number') && typeof value.$number === 'string' && NUMBER_PATTERN.test(value.$number.trim());
}

/** Says nothing about the text itself, which may be no base64. */
export function isBinaryTag(value: unknown): value is BinaryTag {
  return isTag(value, '$binary') && typeof value.$binary === 'string';
}

export function isSetTag(value: unknown): value is SetTag {
  return isTag(value, '$set') && Array.isArray(value.$set);
}

export function isMapTag(value: unknown): value is MapTag {
  return isTag(value, '$map') && isRecord(value.$map);
}

export function isValueTag(value: unknown): value is NumberTag | BinaryTag | SetTag | MapTag {
  return isNumberTag(value) || isBinaryTag(value) || isSetTag(value) || isMapTag(value);
}

/** A set as older AWS libraries hand it out. */
export function isSetWrapper(value: unknown): value is { values: unknown[] } {
  return isRecord(value) && value.wrapperName === 'Set' && Array.isArray(value.values);
}

/** A number as older AWS libraries hand it out. */
export function isNumberWrapper(value: unknown): value is { value: string } {
  return isRecord(value) && value.wrapperName === 'NumberValue' && typeof value.value === 'string';
}

/** The binary tag of older versions. */
export function isLegacyBinaryTag(members: UnknownMembers): members is { $binary: string; $encoding: string } {
  return (
    typeof members.$binary === 'string' && typeof members.$encoding === 'string' && Object.keys(members).length === 2
  );
}

/** Whether any member's name could make its object something else than a map. Cheap, and false for nearly all maps. */
export function hasReservedName(members: object): boolean {
  for (const name in members) if (name.charCodeAt(0) === DOLLAR || name === 'wrapperName') return true;
  return false;
}

/** Whether a map's own members would read as something else than a map. */
export function needsMapWrapper(members: UnknownMembers): boolean {
  if (!hasReservedName(members)) return false;
  const only = onlyMemberOf(members);
  if (only !== undefined) return TAG_NAMES.has(only);
  return isLegacyBinaryTag(members) || isSetWrapper(members) || isNumberWrapper(members);
}
