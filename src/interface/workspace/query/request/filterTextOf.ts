import type { ReadParams } from '../../../../shared/protocol/tables';
import { displayValue, type LosslessValue } from '../../../../shared/values';
import type { FilterExpression } from '../../types';
import { isRangeOperator, operatorTakesValue } from '../operators';

/** What the items of a request have in common, to read: `color = "red"`. Empty when it filters nothing. */
export function filterTextOf(params: Partial<ReadParams> = {}): string {
  const { KeyConditionExpression: keys = '', FilterExpression: filter = '' } = params;
  const isJoined = keys !== '' && filter !== '';
  const others = isJoined && /\bOR\b/i.test(filter) ? `(${filter})` : filter;
  return fillIn(isJoined ? `${keys} AND ${others}` : keys || others, params);
}

/** A row of the simple filters as the user has filled it in. */
export function filterRowText(row: FilterExpression): string {
  const { attributeName, operator, attributeValue: value, attributeValueTo } = row;
  if (!operatorTakesValue(operator)) return `${attributeName} ${operator}`;
  const compared = isRangeOperator(operator) ? `${value || '…'} and ${attributeValueTo || '…'}` : value;
  return `${attributeName} ${operator} ${compared}`;
}

/** Puts names and values in the places of their placeholders. */
function fillIn(
  expression: string,
  { ExpressionAttributeNames: names = {}, ExpressionAttributeValues: values = {} }: Partial<ReadParams>,
): string {
  return expression.replace(/[#:]\w+/g, placeholder => {
    if (Object.hasOwn(names, placeholder)) return nameText(String(names[placeholder]));
    return Object.hasOwn(values, placeholder) ? valueText(values[placeholder]) : placeholder;
  });
}

/** A name with a dot is another attribute than the path. */
function nameText(name: string): string {
  return /^[\w-]+$/.test(name) ? name : JSON.stringify(name);
}

function valueText(value: LosslessValue | undefined): string {
  return typeof value === 'string' ? JSON.stringify(value) : displayValue(value);
}
