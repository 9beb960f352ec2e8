import { type LosslessValue, NUMBER_PATTERN, parseNumber } from '../../../../shared/values';

/**
 * The value of a cell, undefined when there is none. Only what cannot be anything else is a text without quotes. A number
 * that is written in another way than usual, such as 007, stays a tag with its text until somebody decides that it is one.
 */
export function readCsvCell(text: string, isQuoted: boolean): LosslessValue | undefined {
  if (isQuoted) return text;
  if (text === '') return undefined;
  if (text === 'null') return null;
  if (text === 'true' || text === 'false') return text === 'true';
  if (!NUMBER_PATTERN.test(text)) return text;
  const number = parseNumber(text);
  return String(number) === text || typeof number === 'object' ? number : { $number: text };
}
