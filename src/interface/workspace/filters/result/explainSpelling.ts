import { formatCount } from '../../../../shared/text/countOf';
import type { Item } from '../../../../shared/values';
import type { FilterOperator } from '../../query/operators';
import type { FilterExpression } from '../../types';
import type { EmptyResultReason } from './explainEmptyResult';
import { textsAt } from './valuesAt';

/** An operator that was typed with the value. */
const SIGN = /^(>=|<=|!=|>|<|=) *(.+)/;

const ALL_COUNTS = 'Every capital letter, accent, blank and sign counts.';

/** For texts, which are compared letter by letter. */
export function explainSpelling(
  row: FilterExpression,
  items: Iterable<Item>,
  rowsName: string,
): EmptyResultReason | undefined {
  const { attributeName, attributeType, attributeValue, operator } = row;
  const searched = attributeValue.trim();
  if (attributeType === 'Number' && operator === '=') return explainDigits(row, items, rowsName);
  if (attributeType !== 'String' || !['=', 'Contains', 'Begins With'].includes(operator) || !searched) return undefined;
  const [, sign, rest] = SIGN.exec(searched) ?? [];
  if (operator === '=' && sign && rest) {
    const remedy = {
      label: `Compare by ${sign}`,
      row: { ...row, operator: sign as FilterOperator, attributeValue: rest },
    };
    // The operator of a key can't be changed.
    return { text: `"${sign}" is taken for a part of the value.`, ...(!row.queryIndexName && { remedy }) };
  }
  const texts = textsAt(row, items);
  // Others of the filters have left it out.
  if (texts.some(text => meets(row, text, attributeValue))) return undefined;

  const spelling = firstIn(texts, text => spellingIn(row, text));
  if (spelling !== undefined) {
    const rows = countText(texts.filter(text => meets(row, text, spelling)).length, rowsName);
    return {
      text: `${rows} had "${spelling}" in "${attributeName}". ${ALL_COUNTS}`,
      remedy: { label: 'Search for that', row: { ...row, attributeValue: spelling } },
    };
  }
  const part = operator === '=' ? firstIn(texts, text => partOf(text, searched)) : undefined;
  if (part !== undefined) {
    const rows = countText(texts.filter(text => text.includes(part)).length, rowsName);
    return {
      text: `${rows} had "${part}" as a part of "${attributeName}".`,
      remedy: {
        label: 'Search for texts that contain it',
        row: { ...row, operator: 'Contains', attributeValue: part },
      },
    };
  }
  if (searched === attributeValue) return undefined;
  return {
    text: `The value that is searched in "${attributeName}" begins or ends with a blank.`,
    remedy: { label: 'Search without it', row: { ...row, attributeValue: searched } },
  };
}

/** Among numbers, a few values may be texts that look like the number. */
function explainDigits(row: FilterExpression, items: Iterable<Item>, rowsName: string): EmptyResultReason | undefined {
  const searched = row.attributeValue.trim();
  const { length } = textsAt(row, items).filter(text => text.trim() === searched);
  if (length === 0) return undefined;
  return {
    text: `${countText(length, rowsName)} had the text "${searched}" in "${row.attributeName}", which is no number.`,
    remedy: { label: 'Search for the text', row: { ...row, attributeType: 'String' } },
  };
}

/** The same for a filter that leaves out a text, and has missed it in rows that it should have left out. */
export function explainKeptText(row: FilterExpression, items: Iterable<Item>): EmptyResultReason | undefined {
  const { attributeName, attributeType, attributeValue, operator } = row;
  if (attributeType !== 'String' || operator !== '!=' || !attributeValue.trim()) return undefined;
  const texts = textsAt(row, items);
  const kept = firstIn(texts, text => spellingIn({ ...row, operator: '=' }, text));
  if (kept === undefined) return undefined;
  const count = texts.filter(text => text === kept).length;
  return {
    text: `${theseRowsHad(count)} "${kept}" in "${attributeName}". ${ALL_COUNTS}`,
    remedy: { label: 'Leave that out', row: { ...row, attributeValue: kept } },
  };
}

/** How many of the rows a sentence speaks of. */
export function countText(count: number, rowsName: string): string {
  return rowsName.startsWith('last row ') ? `The ${rowsName}` : `${formatCount(count)} of the ${rowsName}`;
}

/** The same for rows that were found. The user may have given them other values since. */
export function theseRowsHad(count: number): string {
  return `${formatCount(count)} of these rows came with`;
}

/** What the first of the texts has in which there is any. */
function firstIn(texts: readonly string[], search: (text: string) => string | undefined): string | undefined {
  for (const text of texts) {
    const found = search(text);
    if (found !== undefined) return found;
  }
  return undefined;
}

function meets({ operator }: FilterExpression, text: string, searched: string): boolean {
  if (operator === '=') return text === searched;
  return operator === 'Contains' ? text.includes(searched) : text.startsWith(searched);
}

/** What the text has in place of the value that is searched, with other capital letters or blanks. */
function spellingIn(row: FilterExpression, text: string): string | undefined {
  if (row.operator === '=') return bare(text) === bare(row.attributeValue) ? text : undefined;
  const part = partOf(text, row.attributeValue.trim());
  if (part === undefined) return undefined;
  return meets(row, text, part) ? part : undefined;
}

/** Telephone numbers are written with blanks and signs, or without. */
function bare(text: string): string {
  return plain(text).replace(/[\s/-]/g, '');
}

/** Small letters without accents, of which each stands where it stood. */
function plain(text: string): string {
  return text.replace(/[^\0-\x7f]/g, letter => letter.normalize('NFD').charAt(0)).toLowerCase();
}

/** The same letters, small or large, as they stand in the text. */
function partOf(text: string, searched: string): string | undefined {
  const start = plain(text).indexOf(plain(searched));
  return start < 0 ? undefined : text.slice(start, start + searched.length);
}
