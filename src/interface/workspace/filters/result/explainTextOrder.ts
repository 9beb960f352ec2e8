import { coerceNumber, type Item } from '../../../../shared/values';
import type { FilterExpression } from '../../types';
import type { EmptyResultReason } from './explainEmptyResult';
import { textsAt, valuesAt } from './valuesAt';

/** For times and numbers that are kept as texts, and compared as such. */
export function explainTextOrder(row: FilterExpression, items: Iterable<Item>): EmptyResultReason | undefined {
  return explainDay(row, items) ?? explainBound(row, items) ?? explainNumberOrder(row, items);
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
  const time = textsAt(row, items).find(text => /^\d{4}-\d\d-\d\d/.test(text));
  return time ? { text: `Days in "${attributeName}" are written like ${time.slice(0, 10)}.` } : undefined;
}

/** Digits that are kept as texts are not in the order of their numbers. */
function explainNumberOrder(row: FilterExpression, items: Iterable<Item>): EmptyResultReason | undefined {
  const { attributeName, attributeType, attributeValue, operator } = row;
  const isOrder = /^[<>]/.test(operator) || operator === 'Between';
  if (attributeType !== 'String' || !isOrder || coerceNumber(attributeValue) === undefined) return undefined;
  const values = valuesAt(row, items);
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
  const time = textsAt(row, items).find(text => text !== bound && text.startsWith(bound));
  if (time === undefined) return undefined;
  return {
    text: `"${attributeName}" up to ${bound} leaves out the times that begin so, such as ${time}.`,
    remedy: { label: 'Include them', row: { ...row, [field]: bound + END_OF_TIME } },
  };
}
