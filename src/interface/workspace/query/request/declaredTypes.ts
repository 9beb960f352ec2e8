import type { AttributeDefinition } from '../../../../shared/protocol/tables';
import type { FilterExpression } from '../../types';
import { operatorTakesValue } from '../operators';
import { hasPathSigns } from './attributePath';

const FILTER_TYPES = { S: 'String', N: 'Number', B: 'Binary' } as const;

/** What the table says about the attribute of the row: nothing unless it is a key of the table or of an index. */
export function declarationOf(
  { attributeName, attributePathMode }: FilterExpression,
  definitions: readonly AttributeDefinition[],
): AttributeDefinition | undefined {
  const isNested = attributePathMode !== 'Literal attribute' && hasPathSigns(attributeName);
  if (isNested) return undefined;
  return definitions.find(({ AttributeName }) => AttributeName === attributeName);
}

/** The row with the type that its key always has. No key is empty: without a value the row is still to be filled in. */
export function asDeclared(row: FilterExpression, definitions: readonly AttributeDefinition[]): FilterExpression[] {
  const declaration = declarationOf(row, definitions);
  if (!declaration) return [row];
  const hasValue = !operatorTakesValue(row.operator) || row.attributeValue !== '' || Boolean(row.attributeValueTo);
  // A bracket needs its partner.
  const isNeeded = hasValue || row.groupStart || row.groupEnd;
  return isNeeded ? [{ ...row, attributeType: FILTER_TYPES[declaration.AttributeType] }] : [];
}
