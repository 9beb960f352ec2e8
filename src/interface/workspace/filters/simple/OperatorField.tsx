import { useRef } from 'react';
import { NativeSelect, typeOn } from '../../../ui';
import {
  type FilterOperator,
  isKeyConditionOperator,
  operatorsForType,
  operatorTakesValue,
} from '../../query/operators';
import type { FilterAttributeType, FilterExpression } from '../../types';
import type { FilterFieldProps } from './changeFilterRow';
import { withOperator } from './changeFilterRow';

interface OperatorFieldProps extends FilterFieldProps {
  type: FilterAttributeType;
}

/** How the attribute is compared; a partition key always for equality. */
export function OperatorField({ row, type, onChange }: OperatorFieldProps) {
  /** What the row compared with before a type took its place, maybe only on the way to another operator. */
  const compared = useRef<Pick<FilterExpression, 'attributeValue' | 'attributeType'>>(undefined);
  if (row.queryIndexName) {
    return (
      <span
        role="img"
        aria-label="Operator: equals"
        title="A Query needs the exact value of its key. For another comparison, use scan instead."
        className="-ml-px flex h-7 w-8 shrink-0 items-center justify-center border-line-strong border-y bg-panel text-bar text-soft"
      >
        =
      </span>
    );
  }
  const operators = operatorsForType(type).filter(
    operator => !row.sortQueryIndexName || isKeyConditionOperator(operator),
  );
  function choose(operator: FilterOperator): void {
    const isType = row.operator === 'Type Is';
    if (!isType) compared.current = { attributeValue: row.attributeValue, attributeType: row.attributeType };
    onChange(withOperator(isType ? { ...row, attributeValue: '', ...compared.current } : row, operator));
  }
  return (
    <NativeSelect
      aria-label="Operator"
      // The one that was chosen before the attribute was named stays until the user chooses another.
      options={operators.includes(row.operator) ? operators : [row.operator, ...operators]}
      value={row.operator}
      onChange={choose}
      onKeyDown={typeOn}
      attach={operatorTakesValue(row.operator) ? 'middle' : 'end'}
      size="xs"
      className="shrink-0"
    />
  );
}
