import { type AttributeType, coerceNumber } from '../../../../shared/values';
import type { TypeAtPath } from '../../paths/heldTypes';
import { type FilterOperator, isListOperator, operatorsForType } from '../../query/operators';
import { hasTemplateParameters } from '../../query/parameters/substituteParameters';
import { attributePathOf, hasPathSigns } from '../../query/request/attributePath';
import { parseValueList } from '../../query/request/filterValues';
import type { FilterAttributeType, FilterExpression } from '../../types';

/** What the fields of a row take. */
export interface FilterFieldProps {
  row: FilterExpression;
  onChange: (row: FilterExpression) => void;
}

/*
 * What else changes in a row when the user changes one of its fields.
 */

export function withName(
  row: FilterExpression,
  attributeName: string,
  knownNames: readonly string[],
): FilterExpression {
  const isLiteral = hasPathSigns(attributeName) && knownNames.includes(attributeName);
  const attributePathMode = row.attributePathMode ?? (isLiteral ? 'Literal attribute' : undefined);
  return { ...row, attributeName, attributePathMode };
}

export function withOperator(row: FilterExpression, operator: FilterOperator): FilterExpression {
  return fitType({ ...row, operator, ...(operator === 'Type Is' && { attributeValue: 'S' }) });
}

export function withValue(row: FilterExpression, attributeValue: string): FilterExpression {
  return fitType({ ...row, attributeValue });
}

export function withType(row: FilterExpression, attributeType: FilterAttributeType): FilterExpression {
  const operator = operatorsForType(attributeType).includes(row.operator) ? row.operator : '=';
  return { ...row, attributeType, operator };
}

/**
 * The row with the type that nearly all items have there, where its text can be of that type. A type that the user has chosen
 * stays.
 */
export function followType(row: FilterExpression, before: FilterExpression, typeAt: TypeAtPath): FilterExpression {
  const isOther = row.attributeName !== before.attributeName || row.attributeValue !== before.attributeValue;
  // Another operator may bring back a value with its type.
  if (!isOther || row.operator !== before.operator) return row;
  if (before.attributeType !== expectedType(before, typeAt)) return row;
  return { ...row, attributeType: expectedType(row, typeAt) };
}

const FILTER_TYPES: Partial<Record<AttributeType, FilterAttributeType>> = { N: 'Number', BOOL: 'Boolean' };

function expectedType(row: FilterExpression, typeAt: TypeAtPath): FilterAttributeType {
  if (row.attributeName === '' || row.attributeValue === '') return 'String';
  const held = heldTypeOf(row, typeAt);
  const type = held && FILTER_TYPES[held];
  const isPossible = type && rowTypeCandidates(row).includes(type) && operatorsForType(type).includes(row.operator);
  return isPossible ? type : 'String';
}

function heldTypeOf(row: FilterExpression, typeAt: TypeAtPath): AttributeType | undefined {
  try {
    return typeAt(attributePathOf(row));
  } catch {
    // The path is still being typed.
    return undefined;
  }
}

/** The types that all values of the row can have. */
export function rowTypeCandidates({
  operator,
  attributeValue,
  attributeType,
}: FilterExpression): FilterAttributeType[] {
  const values = isListOperator(operator) ? parseValueList(attributeValue) : [attributeValue];
  const [first = [], ...others] = values.map(valueTypeCandidates);
  const shared = first.filter(type => others.every(types => types.includes(type)));
  // Only a value from a binary attribute starts with this type; the text alone does not show it.
  return attributeType === 'Binary' ? [...shared, 'Binary'] : shared;
}

function fitType(row: FilterExpression): FilterExpression {
  return rowTypeCandidates(row).includes(row.attributeType) ? row : { ...row, attributeType: 'String' };
}

function valueTypeCandidates(text: string): FilterAttributeType[] {
  // Its value comes later and may be anything.
  if (hasTemplateParameters(text)) return ['String', 'Number', 'Boolean'];
  const types: FilterAttributeType[] = ['String'];
  if (coerceNumber(text) !== undefined) types.push('Number');
  if (/^(?:true|false)$/i.test(text)) types.push('Boolean');
  if (/^null$/i.test(text)) types.push('Null');
  return types;
}
