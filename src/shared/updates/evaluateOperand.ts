import { type Item, type LosslessValue, NUMBER_PATTERN, ownMember, toLosslessValue, valueAtPath } from '../values';
import { addDecimalNumbers } from './addDecimalNumbers';
import { parseExpressionPath } from './parseExpressionPath';
import { UnsupportedUpdateError } from './UnsupportedUpdateError';
import { splitOutsideParentheses } from './updateActions';

/** What the texts of an expression speak of. */
export interface ExpressionScope {
  item: Item;
  names: Record<string, string>;
  values: Item;
}

/** The value of what stands right of the "=" in a SET clause. */
export function evaluateOperand(text: string, scope: ExpressionScope): LosslessValue {
  const sum = splitInTwo(text, '+');
  if (sum) return addDecimalNumbers(evaluateOperand(sum[0], scope), evaluateOperand(sum[1], scope));
  const difference = NUMBER_PATTERN.test(text) ? undefined : splitInTwo(text, '-');
  if (difference)
    return addDecimalNumbers(evaluateOperand(difference[0], scope), evaluateOperand(difference[1], scope), true);
  const [, name, content = ''] = /^([a-z_]+)\s*\((.*)\)$/i.exec(text) ?? [];
  if (name) return callFunction(name, splitOutsideParentheses(content, ','), scope);
  return text.startsWith(':') ? valueOfPlaceholder(text, scope) : valueOfPath(text, scope);
}

function splitInTwo(text: string, separator: string): [string, string] | undefined {
  const [first, second, ...rest] = splitOutsideParentheses(text, separator);
  return first !== undefined && second !== undefined && rest.length === 0 ? [first, second] : undefined;
}

function callFunction(name: string, [first, second, ...rest]: string[], scope: ExpressionScope): LosslessValue {
  if (first !== undefined && second !== undefined && rest.length === 0) {
    switch (name.toLowerCase()) {
      case 'if_not_exists':
        return valueAtPath(scope.item, parseExpressionPath(first, scope.names)) ?? evaluateOperand(second, scope);
      case 'list_append': {
        const head = evaluateOperand(first, scope);
        const tail = evaluateOperand(second, scope);
        if (Array.isArray(head) && Array.isArray(tail)) return [...head, ...tail];
        throw new UnsupportedUpdateError('list_append needs two lists.');
      }
    }
  }
  throw new UnsupportedUpdateError(`Unsupported function ${name}().`);
}

export function valueOfPlaceholder(placeholder: string, { values }: ExpressionScope): LosslessValue {
  const value = toLosslessValue(ownMember(values, placeholder));
  if (value === undefined) throw new UnsupportedUpdateError(`Unknown value placeholder ${placeholder}.`);
  return value;
}

function valueOfPath(text: string, { item, names }: ExpressionScope): LosslessValue {
  const value = valueAtPath(item, parseExpressionPath(text, names));
  if (value === undefined) throw new UnsupportedUpdateError(`The path "${text}" does not exist on the item.`);
  return value;
}
