import { formatCount } from '../../../../shared/text/countOf';
import { attributeTypeOf, coerceNumber, type Item } from '../../../../shared/values';
import type { ItemList } from '../../../state/tabs';
import { filterTypeOf } from '../../grid/filter/filterRowFor';
import { countTypes, TYPE_PLURALS, TYPE_SAMPLE } from '../../paths/heldTypes';
import { isListOperator, isSizeOperator, operatorsForType, operatorTakesValue } from '../../query/operators';
import { attributePathOf } from '../../query/request/attributePath';
import { parseValueList } from '../../query/request/filterValues';
import type { FilterAttributeType, FilterExpression } from '../../types';
import { rowTypeCandidates, withType } from '../simple/changeFilterRow';
import { explainContradiction } from './explainContradiction';
import { explainNested, explainPlace } from './explainNested';
import { countText, explainKeptText, explainSpelling, theseRowsHad } from './explainSpelling';
import { explainTextOrder } from './explainTextOrder';
import { valuesAt } from './valuesAt';

export interface EmptyResultReason {
  text: string;
  /** The same filter with a comparison that could find something. */
  remedy?: { label: string; row: FilterExpression };
}

const PLURALS: Record<FilterAttributeType, string> = {
  String: TYPE_PLURALS.S,
  Number: TYPE_PLURALS.N,
  Binary: TYPE_PLURALS.B,
  Boolean: TYPE_PLURALS.BOOL,
  Null: TYPE_PLURALS.NULL,
};

/** Filters that also find items without the attribute. */
const FINDS_ABSENT = /^(?:!=|Not |Is )/;

/** Which filter cannot have found anything, as far as the items of the last result with any show, or those before. */
export function explainEmptyResult(
  rows: readonly FilterExpression[],
  loadedItems: ItemList,
  earlierItems: ItemList = loadedItems,
): EmptyResultReason | undefined {
  const contradiction = explainContradiction(rows, earlierItems);
  if (contradiction) return contradiction;
  if (loadedItems.length + earlierItems.length === 0) return undefined;
  // Rows before them may have had other values, so the texts say how many they speak of.
  const last =
    loadedItems.length === 1 ? 'last row found here' : `last ${formatCount(loadedItems.length)} rows found here`;
  const seen: [SeenRows, ...SeenRows[]] = [{ items: loadedItems, name: last }];
  const isMore = earlierItems.length > loadedItems.length;
  if (isMore) seen.unshift({ items: earlierItems, name: `${formatCount(earlierItems.length)} rows found here before` });
  for (const row of rows.map(asSent)) {
    const missing = row.operator === 'Is Null' && row.attributeName !== '' && explainMissing(row, seen[0]);
    if (missing) return missing;
    const reason = row.attributeName !== '' && !FINDS_ABSENT.test(row.operator) && explainRow(row, seen);
    if (reason) return reason;
  }
  return undefined;
}

/** Filters that leave out what has a value, and let everything pass that has one of another type. */
const EXCLUDES_VALUE = /^(?:!=|Not (?!Exists))/;

/**
 * Which filter had no part in this choice of items, although they have its attribute. Others joined by OR found them.
 * `earlierItems` were found before, by any filter.
 */
export function explainIdleFilter(
  rows: readonly FilterExpression[],
  items: ItemList,
  earlierItems: ItemList = items,
): EmptyResultReason | undefined {
  // Without others that may have found them, the rows were changed since.
  const hasAlternatives = rows.some(({ logicalEvaluation }) => logicalEvaluation === 'OR');
  for (const row of rows.map(asSent)) {
    const missing = row.operator === 'Is Not Null' && row.attributeName !== '' ? countMissing(row, items) : 0;
    if (missing > 0) {
      const text = `${theseRowsHad(missing)} no "${row.attributeName}", which is not NULL.`;
      return { text: `${text} Add a filter with "Exists" to leave them out.` };
    }
    const text = explainTextOrder(row, earlierItems) ?? explainKeptText(row, items);
    if (text) return text;
    const isExclusion = EXCLUDES_VALUE.test(row.operator);
    const here = otherType(row, items.slice(0, TYPE_SAMPLE));
    // Where only NULL is left, the filter may have left out all others.
    if (here && here.type !== 'Null' && isExclusion) return explainType(row, here, 'holds', 'leaves out none of them');
    // Only where the first items leave it possible, all of them are looked at.
    const everywhere = here && !here.isMixed && hasAlternatives ? otherType(row, items) : undefined;
    if (everywhere && !everywhere.isMixed) return explainType(row, everywhere, 'holds', 'has found none of these rows');
    const before = isExclusion ? undefined : otherType(row, earlierItems);
    if (before && rowTypeCandidates(row).includes(before.type)) {
      return explainType(row, before, 'held', 'leaves them out');
    }
  }
  return undefined;
}

/** What is no number is compared as a text, also where a key holds numbers only. */
function asSent(row: FilterExpression): FilterExpression {
  const { attributeType, attributeValue, attributeValueTo, operator } = row;
  if (attributeType !== 'Number' || !operatorTakesValue(operator)) return row;
  const texts = isListOperator(operator) ? parseValueList(attributeValue) : [attributeValue || attributeValueTo];
  return texts.some(text => coerceNumber(text) !== undefined) ? row : { ...row, attributeType: 'String' };
}

function explainType(row: FilterExpression, held: HeldType, verb: string, effect: string): EmptyResultReason {
  const { attributeName, attributeType } = row;
  const text = `"${attributeName}" ${verb} ${pluralOf(held)}, but is compared with ${PLURALS[attributeType]}: this filter ${effect}.`;
  return withRemedy(text, row, held.type);
}

/** They may be what a narrow search has found. */
const FEW_ROWS = 50;

interface SeenRows {
  items: ItemList;
  /** How a sentence speaks of them, after "the". */
  name: string;
}

function explainRow(row: FilterExpression, seen: readonly [SeenRows, ...SeenRows[]]): EmptyResultReason | undefined {
  const { attributeName, attributeType } = row;
  const withValues = seen.find(({ items }) => countFilterTypes(row, items).size > 0);
  if (!withValues) {
    const [{ items, name }] = seen;
    const others = items.length < FEW_ROWS ? ' Others may have it.' : '';
    const text = `The ${name} had no attribute "${attributeName}".${others}`;
    return { text, ...explainPlace(row, items.slice(0, FEW_ROWS)) };
  }
  const { items, name } = withValues;
  const missing = row.operator === '=' && row.attributeValue === '' && explainMissing(row, withValues);
  if (missing) return missing;
  const spelling = explainTextOrder(row, items) ?? explainSpelling(row, items, name);
  if (spelling) return spelling;
  if (row.operator.startsWith('Contains') && attributeType === 'String' && holdsNumberSets(row, items)) {
    const operator = row.operator === 'Contains' ? 'Contains Any' : row.operator;
    const anyOf: FilterExpression = { ...row, operator, attributeType: 'Number' };
    const text = `"${attributeName}" held ${TYPE_PLURALS.NS} wherever the ${name} had it, but is searched for a text.`;
    return { text, remedy: { label: 'Search for the number', row: anyOf } };
  }
  const held = otherType(row, items);
  if (!held) return explainNested(row, items.slice(0, TYPE_SAMPLE), name);
  const text = `"${attributeName}" held ${pluralOf(held)} wherever the ${name} had it, but is compared with ${PLURALS[attributeType]}.`;
  return withRemedy(text, row, held.type);
}

/** Whoever asks for empty cells may mean those without the attribute. */
function explainMissing(row: FilterExpression, { items, name }: SeenRows): EmptyResultReason | undefined {
  const count = countMissing(row, items);
  if (count === 0) return undefined;
  return {
    text: `${countText(count, name)} had no "${row.attributeName}".`,
    remedy: { label: 'Search for items without it', row: { ...row, operator: 'Not Exists' } },
  };
}

function countMissing(row: FilterExpression, items: ItemList): number {
  return items.length - valuesAt(row, items).length;
}

/** As filters have them. NULL says nothing about the others. */
function countFilterTypes(row: FilterExpression, items: Iterable<Item>): Map<FilterAttributeType | undefined, number> {
  const counts = countTypes(items, attributePathOf(row), value => (value === null ? 'Null' : filterTypeOf(value)));
  if (counts.size > 1) counts.delete('Null');
  return counts;
}

function holdsNumberSets(row: FilterExpression, items: Iterable<Item>): boolean {
  const types = countTypes(items, attributePathOf(row), attributeTypeOf);
  return types.size === 1 && types.has('NS') && rowTypeCandidates(row).includes('Number');
}

interface HeldType {
  type: FilterAttributeType;
  /** A few values have other types. */
  isMixed: boolean;
}

/** The type that most values have, when it is not the one that the filter compares with. NULL says nothing. */
function otherType(row: FilterExpression, items: Iterable<Item>): HeldType | undefined {
  const { attributeType, operator } = row;
  if (!operatorTakesValue(operator) || operator === 'Type Is' || isSizeOperator(operator)) return undefined;
  const counts = countFilterTypes(row, items);
  const [type, count] = [...counts].reduce((most, entry) => (entry[1] > most[1] ? entry : most), [attributeType, 0]);
  const others = [...counts.values()].reduce((sum, other) => sum + other, -count);
  return type && type !== attributeType && count > others ? { type, isMixed: others > 0 } : undefined;
}

function pluralOf({ type, isMixed }: HeldType): string {
  return isMixed ? `mostly ${PLURALS[type]}` : PLURALS[type];
}

function withRemedy(text: string, row: FilterExpression, held: FilterAttributeType): EmptyResultReason {
  // Another operator would find other items.
  if (!rowTypeCandidates(row).includes(held) || !operatorsForType(held).includes(row.operator)) return { text };
  return { text, remedy: { label: `Compare with ${PLURALS[held]}`, row: withType(row, held) } };
}
