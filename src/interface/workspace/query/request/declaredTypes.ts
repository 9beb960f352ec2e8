import type { AttributeDefinition } from '../../../../shared/protocol/tables';
import type { FilterAttributeType, FilterExpression } from '../../types';
import { isRangeOperator, operatorTakesValue } from '../operators';
import { hasPathSigns } from './attributePath';

const FILTER_TYPES = { S: 'String', N: 'Number', B: 'Binary' } as const;

/** The type that the table gives the attribute of the row: none unless it is a key of the table or of an index. */
export function declaredTypeOf(
  { attributeName, attributePathMode }: FilterExpression,
  definitions: readonly AttributeDefinition[],
): FilterAttributeType | undefined {
  const isNested = attributePathMode !== 'Literal attribute' && hasPathSigns(attributeName);
  if (isNested) return undefined;
  const definition = definitions.find(({ AttributeName }) => AttributeName === attributeName);
  return definition && FILTER_TYPES[definition.AttributeType];
}

/** The row with the type that its key always has. No key is empty: without a value the row is still to be filled in. */
export function asDeclared(row: FilterExpression, definitions: readonly AttributeDefinition[]): FilterExpression[] {
  const attributeType = declaredTypeOf(row, definitions);
  if (!attributeType) return [row];
  if (isFilledIn(row)) return [{ ...row, attributeType }];
  // A bracket needs its partner.
  if (!row.groupStart && !row.groupEnd) return [];
  throw new Error(
    `Give "${row.attributeName}" a value or remove it: a group cannot begin or end with an empty filter.`,
  );
}

/** Whether the row has all that its operator needs. A range may lack one of its ends. */
export function isFilledIn({ operator, attributeValue, attributeValueTo }: FilterExpression): boolean {
  return !operatorTakesValue(operator) || attributeValue !== '' || (isRangeOperator(operator) && !!attributeValueTo);
}
