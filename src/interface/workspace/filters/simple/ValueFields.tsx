/*
 * Draws the inputs on the value side of a filter row, and the choice of the type that its text is
 * read as. Neither component keeps state: each edit goes up through `onChange` as a whole new row.
 * The main value and the type pass through `withValue` and `withType`, which may reset the type or
 * the operator as well, while a type code and an upper bound are copied in as they are. Pastes
 * into a list field are turned into list text before they reach the row.
 */
import type { ClipboardEvent } from 'react';
import { attachClassName, classNames, GrowingTextArea, NativeSelect, pasteInstead } from '../../../ui';
import { isListOperator, isRangeOperator, isSizeOperator, operatorTakesValue } from '../../query/operators';
import { hasTemplateParameters } from '../../query/parameters/substituteParameters';
import type { FilterExpression } from '../../types';
import { type FilterFieldProps, rowTypeCandidates, withType, withValue } from './changeFilterRow';

/**
 * Codes by which DynamoDB names its attribute types. The chosen one is stored as the row's
 * `attributeValue`, in place of a text to compare with.
 */
const ATTRIBUTE_TYPE_CODES = ['S', 'SS', 'N', 'NS', 'B', 'BS', 'BOOL', 'NULL', 'L', 'M'];

/** What the attribute is compared with: nothing, a type, a value or a range. */
export function ValueFields({ row, onChange }: FilterFieldProps) {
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
  // A range shows two fields side by side, so the first is attached as the middle piece and the
  // second closes the row.
  const isRange = isRangeOperator(operator);
  return (
    <>
      <ValueField
        placeholder={valuePlaceholder(operator)}
        value={attributeValue}
        onChange={value => onChange(withValue(row, value))}
        isList={isListOperator(operator)}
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
  // A type code and a size are not compared as typed values, so their operators offer no type.
  const hasType = operatorTakesValue(operator) && operator !== 'Type Is' && !isSizeOperator(operator);
  // One candidate leaves nothing to choose: "abc" can only be a String, while "12" can be a String
  // or a Number.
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
  placeholder: string;
  'aria-label'?: string;
  value: string;
  onChange: (value: string) => void;
  /**
   * Only changes how a paste is handled; typed text is passed on the same way for lists and single
   * values.
   */
  isList?: boolean;
  attach: 'middle' | 'end';
}

/** In a field of one line, a pasted text would lose the ends of its lines, and find nothing. */
function ValueField({ attach, value, isList, ...rest }: ValueFieldProps) {
  const hasParameters = hasTemplateParameters(value);
  return (
    <GrowingTextArea
      {...rest}
      value={value}
      textareaProps={isList ? { onPaste: pasteList } : undefined}
      title={hasParameters ? 'Contains {{parameters}}: you will be asked for values when running' : undefined}
      className={classNames(
        'rounded-control *:rounded-[inherit] *:text-bar',
        attachClassName(attach),
        hasParameters && '*:bg-selected',
        '[&_textarea]:min-h-6.5 [&_textarea]:min-w-28 [&_textarea]:max-w-72 @max-3xl:[&_textarea]:min-w-14',
        '[&_textarea]:whitespace-pre [&_textarea]:py-[5px] [&_textarea]:[scrollbar-width:none]',
      )}
    />
  );
}

/** Cells of a spreadsheet, or lines, become the members of the list. */
function pasteList(event: ClipboardEvent): void {
  // Returning early leaves the event untouched, so a JSON array is pasted as it stands.
  const pasted = event.clipboardData.getData('text');
  // A JSON array may have lines, too.
  if (pasted.trimStart().startsWith('[')) return;
  // Blank cells and lines are dropped, but the spaces around other members are kept: "a", a tab,
  // "b" and two line ends before "c" give three members.
  const members = pasted.split(/\r\n|[\r\n\t]/).filter(member => member.trim() !== '');
  // One member that holds a comma or a quote makes all of them quoted: "x,y" and "z" become "x,y",
  // "z" with the quotes written out. A single member is left alone, so a pasted line such as 1, 2
  // still counts as two values.
  const needQuotes = members.length > 1 && members.some(member => /[",]/.test(member));
  pasteInstead(event, members.map(member => (needQuotes ? JSON.stringify(member) : member)).join(', '));
}

function valuePlaceholder(operator: FilterExpression['operator']): string {
  if (isListOperator(operator)) return 'Comma-separated values or JSON array';
  // Asked for by name before the broader checks for sizes and ranges, so that it pairs with the
  // "Size to" of the second field.
  if (operator === 'Size Between') return 'Size from';
  if (isSizeOperator(operator)) return 'Size';
  return isRangeOperator(operator) ? 'Lower bound' : 'Attribute value';
}
