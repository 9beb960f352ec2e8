import { type Item, valueAtPath } from '../../../../shared/values';
import { attributePathOf } from '../../query/request/attributePath';
import type { FilterExpression } from '../../types';
import type { EmptyResultReason } from './explainEmptyResult';

/** For texts, which are compared letter by letter. */
export function explainSpelling(
  row: FilterExpression,
  items: Iterable<Item>,
  rowsName: string,
): EmptyResultReason | undefined {
  const { attributeName, attributeType, attributeValue } = row;
  const searched = attributeValue.trim();
  if (attributeType !== 'String' || !['=', 'Contains', 'Begins With'].includes(row.operator) || !searched)
    return undefined;
  const held = findSpelling(row, searched.toLowerCase(), items);
  // Others of the filters have left it out.
  if (held === attributeValue) return undefined;
  if (held !== undefined) {
    return {
      text: `The ${rowsName} had "${held}" in "${attributeName}". Capital letters and blanks count.`,
      remedy: { label: 'Search for that', row: { ...row, attributeValue: held } },
    };
  }
  if (searched === attributeValue) return undefined;
  return {
    text: `The value that is searched in "${attributeName}" begins or ends with a blank.`,
    remedy: { label: 'Search without it', row: { ...row, attributeValue: searched } },
  };
}

/** What the items have in place of the text: the text itself, if any of them has it so. */
function findSpelling(row: FilterExpression, searched: string, items: Iterable<Item>): string | undefined {
  const { operator, attributeValue } = row;
  const path = attributePathOf(row);
  let similar: string | undefined;
  for (const item of items) {
    const value = valueAtPath(item, path);
    if (typeof value !== 'string') continue;
    const isWhole = operator === '=';
    if (isWhole ? value === attributeValue : value.includes(attributeValue)) return attributeValue;
    const start = value.toLowerCase().indexOf(searched);
    const isMeant = isWhole ? value.trim().length === searched.length : operator === 'Contains' || start === 0;
    if (start >= 0 && isMeant) similar ??= isWhole ? value : value.slice(start, start + searched.length);
  }
  return similar;
}
