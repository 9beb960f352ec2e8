import { randomId } from '../../../utils/randomId';
import type { FilterExpression } from '../../types';

/** An empty row, or one with the given fields. */
export function newFilterExpression(fields: Partial<FilterExpression> = {}): FilterExpression {
  return {
    id: randomId(),
    attributeName: '',
    attributeValue: '',
    attributeType: 'String',
    operator: '=',
    createdAt: Date.now(),
    logicalEvaluation: 'AND',
    ...fields,
  };
}
