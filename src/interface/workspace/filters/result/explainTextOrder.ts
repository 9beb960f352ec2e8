import { coerceNumber, type Item, valueAtPath } from '../../../../shared/values';
import { attributePathOf } from '../../query/request/attributePath';
import type { FilterExpression } from '../../types';
import type { EmptyResultReason } from './explainEmptyResult';

/** For times and numbers that are kept as texts, and compared as such. */
export function explainTextOrder(row: FilterExpression, items: Iterable<Item>): EmptyResultReason | undefined {
  return explainDay(row, items) ?? explainBound(row, items) ?? explainDigits(row, items);
}

/** A day, a month or a year, as times begin that are kept as texts. */
const PART_OF_TIME = /^\d{4}(?:-\d\d){0,2}$/;

/** Stands behind everything that follows in a time. */
const END_OF_TIME = '~';

/** A day as it is written on paper. */
const DAY_ON_PAPER = /^\d{1,2}[./]\d{1,2}[./]\d{2,4}$/;

function explainDay(row: FilterExpression, items: Iterable<Item>): EmptyResultReason | undefined {
  const { attributeName, attributeValue, attributeValueTo = '' } = row;
  if (![attributeValue, attributeValueTo].some(text => DAY_ON_PAPER.test(text.trim()))) return undefined;
  const path = attributePathOf(row);
  for (const item of items) {
    const value = valueAtPath(item, path);
    if (typeof value !== 'string' || !/^\d{4}-\d\d-\d\d/.test(value)) continue;
    return { text: `Days in "${attributeName}" are written like ${value.slice(0, 10)}.` };
  }
  return undefined;
}

/** Digits that are kept as texts are not in the order of their numbers. */
function explainDigits(row: FilterExpression, items: Iterable<Item>): EmptyResultReason | undefined {
  const { attributeName, attributeType, attributeValue, operator } = row;
  const isOrder = /^[<>]/.test(operator) || operator === 'Between';
  if (attributeType !== 'String' || !isOrder || coerceNumber(attributeValue) === undefined) return undefined;
  const path = attributePathOf(row);
  const values = Array.from(items, item => valueAtPath(item, path)).filter(value => value !== undefined);
  const other = values.find(value => typeof value === 'string' && value.length !== attributeValue.length);
  if (other === undefined || values.some(value => typeof value !== 'string' || coerceNumber(value) === undefined)) {
    return undefined;
  }
  const [first, second] = [attributeValue, String(other)].toSorted();
  return {
    text: `"${attributeName}" holds texts, which are compared letter by letter: "${first}" comes before "${second}".`,
  };
}

/** Whoever asks for times up to a day means the day as well, but as texts its times come after it. */
function explainBound(row: FilterExpression, items: Iterable<Item>): EmptyResultReason | undefined {
  const { attributeName, attributeType, operator } = row;
  const field = operator === 'Between' ? 'attributeValueTo' : 'attributeValue';
  const bound = row[field]?.trim() ?? '';
  if (attributeType !== 'String' || !['Between', '<='].includes(operator) || !PART_OF_TIME.test(bound))
    return undefined;
  const path = attributePathOf(row);
  for (const item of items) {
    const value = valueAtPath(item, path);
    if (typeof value !== 'string' || value === bound || !value.startsWith(bound)) continue;
    return {
      text: `"${attributeName}" up to ${bound} leaves out the times that begin so, such as ${value}.`,
      remedy: { label: 'Include them', row: { ...row, [field]: bound + END_OF_TIME } },
    };
  }
  return undefined;
}
