/*
 * Turns filter rows into one DynamoDB condition text. The rows are put in order of creation, their
 * brackets are checked, and each becomes a term that AND or OR joins to the terms before it. While
 * the terms are built, their values are written into the caller's Placeholders, so the text and
 * that object must go into the same request. The helpers for ranges and signs also serve the sort
 * key condition in readParams.
 */
import type { Item, LosslessValue } from '../../../../shared/values';
import type { FilterExpression } from '../../types';
import { isKeyRow } from '../keyFilters';
import { isSizeOperator } from '../operators';
import { attributePathPlaceholders, placeholderId } from './attributePath';
import { filterValueOf, listValuesOf } from './filterValues';

/** What the placeholders of a request's expressions stand for. */
export interface Placeholders {
  names: Record<string, string>;
  values: Item;
}

export type GroupCheck = { balanced: true } | { balanced: false; message: string };

/** Empty when no row has a name. Fails with a sentence for the user when a path or a value cannot be read. */
export function buildFilterExpression(rows: readonly FilterExpression[], placeholders: Placeholders): string {
  const named = namedRows(rows);
  // Brackets are written only when they all match; otherwise every one is left out, since a lone
  // bracket would make the service refuse the text. Rows a with "(", OR b with ")" and AND c give
  // (a OR b) AND c.
  const hasGroups = checkFilterGroups(named).balanced;
  return named
    .map((row, index) => {
      const term = termOf(row, placeholders);
      const grouped = hasGroups ? `${row.groupStart ? '(' : ''}${term}${row.groupEnd ? ')' : ''}` : term;
      // The first term has nothing before it, so its own AND or OR is dropped.
      return index === 0 ? grouped : `${row.logicalEvaluation === 'OR' ? 'OR' : 'AND'} ${grouped}`;
    })
    .join(' ');
}

/** Whether every "(" has its ")". Rows of the key are compared on their own and stand in no group. */
export function checkFilterGroups(rows: readonly FilterExpression[]): GroupCheck {
  let open = 0;
  for (const row of namedRows(rows).filter(row => !isKeyRow(row))) {
    open += Number(row.groupStart ?? false) - Number(row.groupEnd ?? false);
    // Checked after each row, since a ")" that comes before its "(" would still sum to zero at the
    // end.
    if (open < 0) {
      return { balanced: false, message: `The filter "${row.attributeName}" closes a group that was never opened.` };
    }
  }
  if (open === 0) return { balanced: true };
  return { balanced: false, message: `${open} filter group${open === 1 ? ' is' : 's are'} not closed.` };
}

function namedRows(rows: readonly FilterExpression[]): FilterExpression[] {
  return rows.filter(row => row.attributeName !== '').toSorted((a, b) => a.createdAt - b.createdAt);
}

function termOf(row: FilterExpression, { names, values }: Placeholders): string {
  const path = attributePathPlaceholders(row, names);
  const base = `:DDB_v_${placeholderId(row)}`;
  // The suffix keeps several values of one row apart: a list of two is stored under base_0 and
  // base_1, the end of a range under base_to.
  const place = (value: LosslessValue, suffix = '') => {
    values[base + suffix] = value;
    return base + suffix;
  };
  // These are functions so that a value is stored only when the operator uses it: DynamoDB refuses
  // values that no expression mentions.
  const value = () => place(filterValueOf(row));
  const range = () => rangeCondition(row, value, text => place(filterValueOf(row, text), '_to'));
  const members = () => listValuesOf(row).map((text, index) => place(filterValueOf(row, text), `_${index}`));
  const containsEach = (combinator: string) => {
    const terms = members().map(member => `contains(${path}, ${member})`);
    // AND binds tighter than OR, so several terms need brackets of their own among other rows.
    return terms.length > 1 ? `(${terms.join(` ${combinator} `)})` : terms.join('');
  };

  switch (row.operator) {
    case 'Exists':
      return `attribute_exists(${path})`;
    case 'Not Exists':
      return `attribute_not_exists(${path})`;
    case 'Begins With':
      return `begins_with(${path}, ${value()})`;
    case 'Not Begins With':
      return `NOT begins_with(${path}, ${value()})`;
    case 'Contains':
      return `contains(${path}, ${value()})`;
    case 'Not Contains':
      return `NOT contains(${path}, ${value()})`;
    case 'Contains Any':
      return containsEach('OR');
    case 'Contains All':
      return containsEach('AND');
    case 'Between':
      return `${path} ${range()}`;
    case 'Not Between':
      return `NOT ${path} ${range()}`;
    case 'Size Between':
      return `size(${path}) ${range()}`;
    case 'In':
      return `${path} IN (${members().join(', ')})`;
    case 'Not In':
      return `NOT ${path} IN (${members().join(', ')})`;
    case 'Type Is':
      return `attribute_type(${path}, ${value()})`;
    case 'Is Null':
      return `attribute_type(${path}, ${place('NULL')})`;
    case 'Is Not Null':
      return `NOT attribute_type(${path}, ${place('NULL')})`;
    case 'Is Empty':
      return `(attribute_exists(${path}) AND (size(${path}) = ${place(0, '_zero')} OR ${path} = ${place('', '_empty')}))`;
    default:
      return `${isSizeOperator(row.operator) ? `size(${path})` : path} ${comparisonSign(row.operator)} ${value()}`;
  }
}

/** A range with one end left empty compares with the other end alone. */
export function rangeCondition(
  { attributeValue: from, attributeValueTo: to = '' }: FilterExpression,
  lower: () => string,
  upper: (text: string) => string,
): string {
  // From "" to "5" gives <= with the upper placeholder, from "5" to "" gives >= with the lower
  // one. An end that is not used is not stored. The caller writes the path or size(path) in front.
  if (from === '' && to !== '') return `<= ${upper(to)}`;
  return to === '' && from !== '' ? `>= ${lower()}` : `BETWEEN ${lower()} AND ${upper(to)}`;
}

/** The sign of a comparison as expressions write it. */
export function comparisonSign(operator: FilterExpression['operator']): string {
  // The caller has already written size() around the path, so the prefix goes; DynamoDB writes
  // "not equal" as <>.
  return operator.replace('Size ', '').replace('!=', '<>');
}
