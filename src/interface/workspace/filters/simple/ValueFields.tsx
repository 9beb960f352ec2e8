import type { ClipboardEvent, Ref } from 'react';
import { attachClassName, classNames, Input, NativeSelect, pasteInstead, plainTextOf } from '../../../ui';
import { isListOperator, isRangeOperator, isSizeOperator, operatorTakesValue } from '../../query/operators';
import { hasTemplateParameters } from '../../query/parameters/substituteParameters';
import type { FilterExpression } from '../../types';
import { type FilterFieldProps, rowTypeCandidates, withType, withValue } from './changeFilterRow';

const ATTRIBUTE_TYPE_CODES = ['S', 'SS', 'N', 'NS', 'B', 'BS', 'BOOL', 'NULL', 'L', 'M'];

interface ValueFieldsProps extends FilterFieldProps {
  valueRef?: Ref<HTMLInputElement> | undefined;
}

/** What the attribute is compared with: nothing, a type, a value or a range. */
export function ValueFields({ row, valueRef, onChange }: ValueFieldsProps) {
  const { operator, attributeValue, attributeValueTo = '' } = row;
  if (!operatorTakesValue(operator)) return null;
  if (operator === 'Type Is') {
    return (
      <NativeSelect
        aria-label="DynamoDB attribute type"
        options={ATTRIBUTE_TYPE_CODES}
        value={attributeValue || 'S'}
        onChange={code => onChange({ ...row, attributeValue: code })}
        attach="end"
        size="xs"
        className="shrink-0"
      />
    );
  }
  const isRange = isRangeOperator(operator);
  return (
    <>
      <ValueField
        ref={valueRef}
        placeholder={valuePlaceholder(operator)}
        value={attributeValue}
        onChange={value => onChange(withValue(row, value))}
        onPaste={event => pasteValue(event, isListOperator(operator))}
        attach={isRange ? 'middle' : 'end'}
      />
      {isRange && (
        <ValueField
          aria-label="Upper bound"
          placeholder={operator === 'Size Between' ? 'Size to' : 'Upper bound'}
          value={attributeValueTo}
          onChange={value => onChange({ ...row, attributeValueTo: value })}
          attach="end"
        />
      )}
    </>
  );
}

/** Offers the types that the text could also stand for. */
export function ValueTypeField({ row, onChange }: FilterFieldProps) {
  const { operator, queryIndexName } = row;
  const types = rowTypeCandidates(row);
  const hasType = operatorTakesValue(operator) && operator !== 'Type Is' && !isSizeOperator(operator);
  if (queryIndexName || !hasType || types.length < 2) return null;
  return (
    <>
      <span className="text-bar text-faint">as</span>
      <NativeSelect
        aria-label="Value type"
        options={types}
        value={row.attributeType}
        onChange={type => onChange(withType(row, type))}
        size="xs"
        className="shrink-0"
      />
    </>
  );
}

interface ValueFieldProps {
  ref?: Ref<HTMLInputElement> | undefined;
  placeholder: string;
  'aria-label'?: string;
  value: string;
  onChange: (value: string) => void;
  onPaste?: ((event: ClipboardEvent<HTMLInputElement>) => void) | undefined;
  attach: 'middle' | 'end';
}

function pasteValue(event: ClipboardEvent<HTMLInputElement>, isList: boolean): void {
  const pasted = event.clipboardData.getData('text');
  pasteInstead(event, isList ? listOf(pasted) : plainTextOf(pasted, event.currentTarget));
}

/** Cells of a spreadsheet, or lines, become the members of the list. */
function listOf(pasted: string): string {
  const members = pasted.split(/\r\n|[\r\n\t]/).filter(member => member.trim() !== '');
  if (members.length < 2) return pasted;
  const needQuotes = members.some(member => /[",]/.test(member));
  return members.map(member => (needQuotes ? JSON.stringify(member) : member)).join(', ');
}

function ValueField({ attach, value, onPaste, ...rest }: ValueFieldProps) {
  const hasParameters = hasTemplateParameters(value);
  return (
    <Input
      {...rest}
      size="xs"
      value={value}
      inputProps={{ onPaste }}
      title={hasParameters ? 'Contains {{parameters}}: you will be asked for values when running' : undefined}
      wrapperClassName={classNames(attachClassName(attach), hasParameters && 'bg-selected')}
      inputClassName="field-sizing-content min-w-28 max-w-72 @max-3xl:min-w-14"
    />
  );
}

function valuePlaceholder(operator: FilterExpression['operator']): string {
  if (isListOperator(operator)) return 'Comma-separated values or JSON array';
  if (operator === 'Size Between') return 'Size from';
  if (isSizeOperator(operator)) return 'Size';
  return isRangeOperator(operator) ? 'Lower bound' : 'Attribute value';
}
