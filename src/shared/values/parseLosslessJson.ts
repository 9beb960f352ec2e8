import { canonicalNumber } from './numbers';

/** Finds texts worth a second look: those with a long number or an exponent. A hit inside a string does no harm. */
const SUSPICIOUS_NUMBER = /(?:^|[[:,\s])-?(?:\d[\d.]{15}|[\d.]+[eE])/;
const NUMBER = /-?\d[\d.]*(?:[eE][+-]?\d+)?/y;
const QUOTE = 34;
const BACKSLASH = 92;

/** Reads JSON like `JSON.parse`, with its errors; a number that a double would change becomes a `$number` tag. */
export function parseLosslessJson(text: string): unknown {
  const value: unknown = JSON.parse(text);
  return SUSPICIOUS_NUMBER.test(text) ? JSON.parse(tagNumbers(text)) : value;
}

/** Expects valid JSON. */
function tagNumbers(text: string): string {
  let tagged = '';
  let copied = 0;
  for (let index = 0; index < text.length; index++) {
    const code = text.charCodeAt(index);
    if (code === QUOTE) index = closingQuote(text, index);
    if (!startsNumber(code)) continue;
    const number = numberAt(text, index);
    if (!fitsDouble(number)) {
      tagged += `${text.slice(copied, index)}{"$number":"${number}"}`;
      copied = index + number.length;
    }
    index += number.length - 1;
  }
  return tagged + text.slice(copied);
}

function closingQuote(text: string, openingQuote: number): number {
  let index = openingQuote + 1;
  for (let code = text.charCodeAt(index); code !== QUOTE; code = text.charCodeAt(index)) {
    index += code === BACKSLASH ? 2 : 1;
  }
  return index;
}

/** Outside strings, a minus sign and digits stand in numbers only. */
function startsNumber(code: number): boolean {
  return code === 45 || (code >= 48 && code <= 57);
}

function numberAt(text: string, index: number): string {
  NUMBER.lastIndex = index;
  return NUMBER.exec(text)![0];
}

function fitsDouble(number: string): boolean {
  if (!SUSPICIOUS_NUMBER.test(number)) return true;
  const double = Number(number);
  if (String(double) === number) return true;
  return Number.isFinite(double) && canonicalNumber(double) === canonicalNumber({ $number: number });
}
