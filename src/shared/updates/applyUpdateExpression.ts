import { type Item, type ItemPath, type LosslessValue, normalizeItem, valueAtPath } from '../values';
import { addToValue, deleteFromValue } from './combineValues';
import { type ExpressionScope, evaluateOperand, valueOfPlaceholder } from './evaluateOperand';
import { parseExpressionPath } from './parseExpressionPath';
import { setAtPath } from './setAtPath';
import { UnsupportedUpdateError } from './UnsupportedUpdateError';
import { splitOutsideParentheses, type UpdateAction, updateActionsOf } from './updateActions';

export interface UpdateExpressionRequest {
  UpdateExpression?: string | undefined;
  ExpressionAttributeNames?: Record<string, string> | undefined;
  ExpressionAttributeValues?: Item | undefined;
}

/** What an action leaves at its path; no value removes the place. */
interface Change {
  path: ItemPath;
  value: LosslessValue | undefined;
}

/** The item as DynamoDB leaves it after the update. Fails when that cannot be told. */
export function applyUpdateExpression(item: Item | undefined, request: UpdateExpressionRequest): Item {
  const {
    UpdateExpression = '',
    ExpressionAttributeNames: names = {},
    ExpressionAttributeValues: values = {},
  } = request;
  const before = normalizeItem(item ?? {});
  const scope: ExpressionScope = { item: before, names, values };
  const changes = updateActionsOf(UpdateExpression).map(action => changeOf(action, scope));
  return inOrder(changes).reduce((result, { path, value }) => setAtPath(result, path, value), before);
}

function changeOf({ clause, text }: UpdateAction, scope: ExpressionScope): Change {
  switch (clause) {
    case 'REMOVE':
      return { path: parseExpressionPath(text, scope.names), value: undefined };
    case 'SET': {
      const [target, operand, ...rest] = splitOutsideParentheses(text, '=');
      if (!target || !operand || rest.length > 0) throw cannotParse(clause, text);
      return { path: parseExpressionPath(target, scope.names), value: evaluateOperand(operand, scope) };
    }
    default: {
      const [, target, placeholder] = /^(\S+)\s+(:\S+)$/.exec(text) ?? [];
      if (!target || !placeholder) throw cannotParse(clause, text);
      const path = parseExpressionPath(target, scope.names);
      const combine = clause === 'ADD' ? addToValue : deleteFromValue;
      return { path, value: combine(valueAtPath(scope.item, path), valueOfPlaceholder(placeholder, scope)) };
    }
  }
}

function cannotParse(clause: string, text: string): UnsupportedUpdateError {
  return new UnsupportedUpdateError(`Cannot parse ${clause} action "${text}".`);
}

/**
 * Positions in lists speak of the item before the update. So everything else is done before the removals, of which the
 * deepest and last come first. Elements behind the end of a list are added in the order of their positions.
 */
function inOrder(changes: Change[]): Change[] {
  const removals = changes.filter(({ value }) => value === undefined);
  return [
    ...changes.filter(({ value }) => value !== undefined).toSorted((a, b) => lastPosition(a) - lastPosition(b)),
    ...removals.toSorted((a, b) => b.path.length - a.path.length || lastPosition(b) - lastPosition(a)),
  ];
}

function lastPosition({ path }: Change): number {
  const step = path.at(-1);
  return typeof step === 'number' ? step : 0;
}
