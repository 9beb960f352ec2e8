/*
 * Lists the comparisons that a filter row can have and sorts them: which ones fit an attribute
 * type, which a Query accepts for a sort key, which exclude items, and which need a list, a range
 * or no value. The groups overlap: 'Size Between' is both a range and a size comparison.
 */
import type { FilterAttributeType } from '../types';

const OPERATORS = [
  '=',
  '!=',
  '>',
  '<',
  '>=',
  '<=',
  'Between',
  'Not Between',
  'In',
  'Not In',
  'Contains',
  'Not Contains',
  'Contains Any',
  'Contains All',
  'Begins With',
  'Not Begins With',
  'Exists',
  'Not Exists',
  'Is Null',
  'Is Not Null',
  'Is Empty',
  'Type Is',
  'Size =',
  'Size !=',
  'Size >',
  'Size >=',
  'Size <',
  'Size <=',
  'Size Between',
] as const;

/** A comparison as the user reads it. */
export type FilterOperator = (typeof OPERATORS)[number];

const PRESENCE: FilterOperator[] = ['Exists', 'Not Exists'];
const EQUALITY: FilterOperator[] = ['=', '!='];
const ORDER: FilterOperator[] = ['>', '<', '>=', '<=', 'Between', 'Not Between', 'In', 'Not In'];
const NULLNESS: FilterOperator[] = ['Type Is', 'Is Null', 'Is Not Null'];

/**
 * A new operator in the list reaches String by itself, and Binary too if it begins with 'Size ';
 * for the other types it has to be named here or in a group.
 */
const BY_TYPE: Record<FilterAttributeType, readonly FilterOperator[]> = {
  String: OPERATORS,
  Number: [...PRESENCE, ...EQUALITY, ...ORDER, 'Contains Any', 'Contains All', ...NULLNESS],
  Binary: [
    ...PRESENCE,
    ...EQUALITY,
    ...ORDER,
    'Contains',
    'Not Contains',
    'Contains Any',
    'Contains All',
    ...NULLNESS,
    'Is Empty',
    ...OPERATORS.filter(isSizeOperator),
  ],
  Boolean: [...PRESENCE, ...EQUALITY, ...NULLNESS],
  Null: [...PRESENCE, ...EQUALITY, 'Type Is'],
};

/** What can be asked of a value of the type, in the order of the list. */
export function operatorsForType(type: FilterAttributeType): readonly FilterOperator[] {
  return BY_TYPE[type];
}

/** Whether a Query can compare the sort key this way. */
export function isKeyConditionOperator(operator: FilterOperator): boolean {
  return ['=', '<', '<=', '>', '>=', 'Between', 'Begins With'].includes(operator);
}

/** Whether the comparison leaves out the items that have the value. */
export function isExcludingOperator(operator: FilterOperator): boolean {
  // The word has to stand at the start: 'Not Exists' counts as excluding, while 'Is Not Null' and
  // 'Size !=' do not.
  return operator === '!=' || operator.startsWith('Not ');
}

export function isListOperator(operator: FilterOperator): boolean {
  return ['In', 'Not In', 'Contains Any', 'Contains All'].includes(operator);
}

export function isRangeOperator(operator: FilterOperator): boolean {
  return ['Between', 'Not Between', 'Size Between'].includes(operator);
}

/**
 * Must stay a hoisted function declaration, since the table of types calls it while the module
 * loads, before this line is reached.
 */
export function isSizeOperator(operator: FilterOperator): boolean {
  return operator.startsWith('Size ');
}

export function operatorTakesValue(operator: FilterOperator): boolean {
  return !['Exists', 'Not Exists', 'Is Null', 'Is Not Null', 'Is Empty'].includes(operator);
}
