import { canonicalJson } from './canonicalJson';
import { canonicalNumber, numberText } from './numbers';
import { isBinaryTag, isNumberTag, isSetTag, NUMBER_PATTERN } from './tags';
import { toLosslessValue } from './toLosslessValue';
import type { LosslessValue } from './types';

/** The short text that stands for a value on the screen. Never fails. */
export function displayValue(value: unknown): string {
  if (value === undefined) return '';
  if (typeof value === 'string') return value;
  if (value === null || typeof value === 'number' || typeof value === 'boolean') return String(value);
  const lossless = tryToLossless(value);
  return lossless === undefined ? rawJson(value) : displayLossless(lossless);
}

function displayLossless(value: LosslessValue): string {
  if (isNumberTag(value)) return value.$number;
  if (isBinaryTag(value)) return value.$binary;
  if (isSetTag(value)) return `Set(${value.$set.length}) [${value.$set.map(displayMember).join(', ')}]`;
  return typeof value === 'string' ? value : JSON.stringify(value);
}

function displayMember(member: LosslessValue): string {
  return typeof member === 'string' ? JSON.stringify(member) : displayLossless(member);
}

function rawJson(value: unknown): string {
  return (
    JSON.stringify(value, (_name, member) => (typeof member === 'bigint' ? String(member) : member)) ?? String(value)
  );
}

function tryToLossless(value: unknown): LosslessValue | undefined {
  try {
    return toLosslessValue(value);
  } catch {
    return undefined;
  }
}

/** Whether two values are the same for the user: a number also equals the text that was typed for it. */
export function valuesEqual(a: unknown, b: unknown): boolean {
  if (a === undefined || b === undefined) return false;
  if (a === b) return true;
  // Most values are plain texts or numbers, and whoever looks for an item compares many.
  if (typeof a === typeof b && typeof a !== 'object') return false;
  const numberA = numberText(a) ?? typedNumber(a);
  const numberB = numberText(b) ?? typedNumber(b);
  if (numberA === undefined || numberB === undefined) return losslessEquals(a, b);
  return canonicalNumber({ $number: numberA }) === canonicalNumber({ $number: numberB });
}

function typedNumber(value: unknown): string | undefined {
  return typeof value === 'string' && NUMBER_PATTERN.test(value.trim()) ? value.trim() : undefined;
}

/** Whether two values would be stored as the same. Never fails: what cannot be stored is compared as it is. */
export function losslessEquals(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  try {
    return canonicalJson(toLosslessValue(a)) === canonicalJson(toLosslessValue(b));
  } catch {
    return canonicalJson(a) === canonicalJson(b);
  }
}
