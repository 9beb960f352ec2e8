import { DynamoValueError } from './DynamoValueError';
import { isNumberTag, isNumberWrapper, NUMBER_PATTERN } from './tags';
import type { NumberTag } from './types';

/** Up to this many digits, a decimal number and its double always stand for each other. */
const SAFE_DIGITS = 15;
const POWERS_OF_TEN = Array.from({ length: SAFE_DIGITS + 1 }, (_, exponent) => 10 ** exponent);
const POINT = 46;
const MINUS = 45;
const ZERO = 48;

/** A number's text as a double, or as a tag when a double would change it or could not write it back. */
export function parseNumber(text: string): number | NumberTag {
  return parseShortDecimal(text) ?? parseAnyNumber(text);
}

/** Reads the short plain numbers that nearly all items hold; gives nothing for all others, valid or not. */
function parseShortDecimal(text: string): number | undefined {
  const start = text.charCodeAt(0) === MINUS ? 1 : 0;
  const end = text.length;
  if (end === start || end - start > SAFE_DIGITS || text.charCodeAt(start) === POINT) return undefined;
  let digits = 0;
  let point = end;
  for (let index = start; index < end; index++) {
    const code = text.charCodeAt(index);
    const digit = code - ZERO;
    if (digit >= 0 && digit <= 9) digits = digits * 10 + digit;
    else if (code === POINT && point === end) point = index;
    else return undefined;
  }
  // Both sides are exact doubles, so the quotient is the nearest double to the text.
  const size = point === end ? digits : digits / POWERS_OF_TEN[end - point - 1]!;
  // Below this a double is written with an exponent.
  if (size < 1e-6 && size !== 0) return undefined;
  return start === 1 ? -size : size;
}

function parseAnyNumber(text: string): number | NumberTag {
  const trimmed = text.trim();
  if (!NUMBER_PATTERN.test(trimmed)) throw new DynamoValueError(`"${text}" is not a valid DynamoDB number.`);
  const double = Number(trimmed);
  const written = String(double);
  const isKept = written === trimmed.toLowerCase() || written === plainForm(trimmed);
  return Number.isFinite(double) && isKept ? double : { $number: trimmed };
}

/** A number text without an exponent in its shortest writing: no plus sign and no zeros that say nothing. */
function plainForm(text: string): string | undefined {
  const parts = /^([+-]?)0*(\d*)(?:\.(\d*?)0*)?$/.exec(text);
  if (!parts) return undefined;
  const [, sign, integer, fraction] = parts;
  const size = (integer || '0') + (fraction ? `.${fraction}` : '');
  return sign === '-' && size !== '0' ? `-${size}` : size;
}

/** The decimal text of a double, as DynamoDB takes it. */
export function numberToText(double: number): string {
  if (!Number.isFinite(double)) throw new DynamoValueError(`${double} cannot be stored as a DynamoDB number.`);
  return String(double);
}

/** The text of whatever stands for a number; nothing for all else, texts included. */
export function numberText(value: unknown): string | undefined {
  if (typeof value === 'number') return numberToText(value);
  if (typeof value === 'bigint') return String(value);
  if (isNumberTag(value)) return value.$number.trim();
  return isNumberWrapper(value) ? value.value : undefined;
}

/** One text for all writings of a number: 1.50, 15e-1 and the double 1.5 all give "15e-1". */
export function canonicalNumber(value: unknown): string {
  if (Number.isSafeInteger(value)) return canonicalInteger(value as number);
  const text = numberText(value);
  if (text === undefined || !NUMBER_PATTERN.test(text)) throw new DynamoValueError('Expected a valid DynamoDB number.');
  const [mantissa = '', exponent = '0'] = text.toLowerCase().split('e');
  const [integer = '', fraction = ''] = mantissa.replace(/^[+-]/, '').split('.');
  const digits = (integer + fraction).replace(/^0+/, '');
  if (digits === '') return '0';
  const significant = digits.replace(/0+$/, '');
  // Written exponents may have any number of digits.
  const power = BigInt(exponent.replace('+', '')) + BigInt(digits.length - significant.length - fraction.length);
  return `${text.startsWith('-') ? '-' : ''}${significant}e${power}`;
}

/** The same for the numbers that most keys hold, in a fraction of the time. */
function canonicalInteger(integer: number): string {
  if (integer === 0) return '0';
  let digits = integer;
  let power = 0;
  for (; digits % 10 === 0; digits /= 10) power++;
  return `${digits}e${power}`;
}

/** Whether a number has more significant digits than DynamoDB takes. */
export function isTooLong(number: number | NumberTag): boolean {
  return canonicalNumber(number).replace('-', '').indexOf('e') > 38;
}

/** What a text field or a cell holds, as a number; nothing when it is none. */
export function coerceNumber(value: unknown): number | NumberTag | undefined {
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
  return typeof value === 'string' && NUMBER_PATTERN.test(value.trim()) ? parseNumber(value) : undefined;
}

/** The same as the table gives it back, with every digit: "1e3" is 1000. */
export function typedNumber(text: string): number | NumberTag | undefined {
  const number = coerceNumber(text.trim());
  const plain = Number(text);
  const isExact = number !== undefined && Number.isFinite(plain) && canonicalNumber(plain) === canonicalNumber(number);
  return isExact ? plain : number;
}
