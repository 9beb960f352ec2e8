import { coerceNumber } from '../../../../shared/values';
import { type FilterOperator, isListOperator, operatorsForType } from '../../query/operators';
import { hasTemplateParameters } from '../../query/parameters/substituteParameters';
import { hasPathSigns } from '../../query/request/attributePath';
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
