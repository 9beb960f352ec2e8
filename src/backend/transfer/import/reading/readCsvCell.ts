import { type LosslessValue, NUMBER_PATTERN, parseNumber } from '../../../../shared/values';

/**
 * The value of a cell, undefined when there is none. A number that is written in another way than usual, such as 007,
 * stays a tag with its text until somebody decides that it is a number.
 */
export function readCsvCell(text: string, isQuoted: boolean): LosslessValue | undefined {
  if (isQuoted) return text;
  if (text === '') return undefined;
  if (text === 'null') return null;
  if (!NUMBER_PATTERN.test(text)) return text;
  const number = parseNumber(text);
  return String(number) === text || typeof number === 'object' ? number : { $number: text };
}
