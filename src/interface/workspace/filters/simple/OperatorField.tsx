import { NativeSelect } from '../../../ui';
import { isKeyConditionOperator, operatorsForType, operatorTakesValue } from '../../query/operators';
import type { FilterFieldProps } from './changeFilterRow';
import { withOperator } from './changeFilterRow';

/** How the attribute is compared; a partition key always for equality. */
export function OperatorField({ row, onChange }: FilterFieldProps) {
  if (row.queryIndexName) {
    return (
      <span
        role="img"
        aria-label="Operator: equals"
        className="-ml-px flex h-7 w-8 shrink-0 items-center justify-center border-line-strong border-y bg-panel text-bar text-soft"
      >
        =
      </span>
    );
  }
  const operators = operatorsForType(row.attributeType);
  return (
    <NativeSelect
      aria-label="Operator"
      options={row.sortQueryIndexName ? operators.filter(isKeyConditionOperator) : operators}
      value={row.operator}
      onChange={operator => onChange(withOperator(row, operator))}
      attach={operatorTakesValue(row.operator) ? 'middle' : 'end'}
      size="xs"
      className="shrink-0"
    />
  );
}
