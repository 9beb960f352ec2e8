import { formatJsonPath } from '../../../../shared/text/documentPath';
import {
  type AttributeType,
  attributeTypeOf,
  displayValue,
  type ItemPath,
  type LosslessValue,
} from '../../../../shared/values';
import type { FilterOperator } from '../../query/operators';
import { newFilterExpression } from '../../query/state/newFilterExpression';
import type { FilterAttributeType, FilterExpression } from '../../types';

const FILTER_TYPES: Partial<Record<AttributeType, FilterAttributeType>> = {
  S: 'String',
  N: 'Number',
  B: 'Binary',
  BOOL: 'Boolean',
  NULL: 'String',
};

/** What a value is filtered as; nothing when no filter row can hold it. */
export function filterTypeOf(value: LosslessValue | undefined): FilterAttributeType | undefined {
  return value === undefined ? undefined : FILTER_TYPES[attributeTypeOf(value)];
}

export interface ValueFilter {
  path: ItemPath;
  value: LosslessValue | undefined;
  operator: FilterOperator;
}

/** The filter row that compares what lies at the path with the value. Fails with a sentence for the user. */
export function filterRowFor({ path, value, operator }: ValueFilter): FilterExpression {
  const attributeType = filterTypeOf(value);
  const [name] = path;
  if (!attributeType || name === undefined) {
    throw new Error('Choose a string, number, boolean, binary or null value to filter.');
  }
  const isAttribute = path.length === 1;
  return newFilterExpression({
    attributeName: isAttribute ? String(name) : formatJsonPath(path),
    attributePathMode: isAttribute ? 'Literal attribute' : 'Document path',
    attributeType,
    attributeValue: displayValue(value),
    operator: value === null ? (NULL_OPERATORS[operator] ?? operator) : operator,
  });
}

const NULL_OPERATORS: Partial<Record<FilterOperator, FilterOperator>> = { '=': 'Is Null', '!=': 'Is Not Null' };
