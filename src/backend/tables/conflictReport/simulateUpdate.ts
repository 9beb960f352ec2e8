/*
 * Works out, for a report, what an update expression would have done to the stored item. Each
 * action is split into a target and an outcome, then recorded both as a change and as a
 * difference. All actions read the item as it was stored, never the result of an earlier action.
 * What cannot be parsed or computed here is shown as text instead of making the report fail.
 */
import type { SimulatedChange } from '../../../shared/protocol/operationErrors';
import { ItemDiff, memberPath } from '../../../shared/text/ItemDiff';
import { cutText, PreviewBudget, previewValue } from '../../../shared/text/preview';
import {
  addToValue,
  deleteFromValue,
  parseExpressionPath,
  type UpdateAction,
  type UpdateExpressionRequest,
  updateActionsOf,
} from '../../../shared/updates';
import {
  canonicalJson,
  type Item,
  type ItemPath,
  type LosslessValue,
  ownMember,
  toLosslessValue,
  valueAtPath,
} from '../../../shared/values';

/** What an action leaves at its path: a value, nothing, or something that only the service can compute. */
type Outcome = { value: LosslessValue | undefined } | { formula: string };

interface Change {
  /** The path as it stands in the expression. */
  target: string;
  outcome: Outcome;
  expression?: string;
}

/** Applies an update expression to the stored item, as far as that is possible without the service. */
export function simulateUpdate(request: UpdateExpressionRequest, stored: Item) {
  // Shared by the values of all changes, not renewed for each action.
  const budget = new PreviewBudget();
  const changes: SimulatedChange[] = [];
  const diff = new ItemDiff();
  for (const action of tryTo(() => updateActionsOf(request.UpdateExpression ?? '')) ?? []) {
    // Once the diff is full, the remaining actions are missing from the changes too.
    if (diff.isFull) break;
    const { target, outcome, expression } = readAction(action, request, stored);
    const steps = stepsOf(target, request);
    // A target that cannot be parsed still gets a label: its raw text, quoted in brackets after
    // the dollar sign.
    const path = steps.length > 0 ? pathText(steps) : `$[${JSON.stringify(target)}]`;
    const change: SimulatedChange = { action: action.clause, path };
    if ('formula' in outcome) {
      change.value = { $type: 'expression', value: cutText(outcome.formula) };
      diff.addEntry(path, valueAtPath(stored, steps), change.value);
    } else {
      if (outcome.value !== undefined) change.value = previewValue(outcome.value, budget);
      diff.addValues(valueAtPath(stored, steps), outcome.value, path);
    }
    if (expression !== undefined) change.expression = cutText(expression);
    changes.push(change);
  }
  return { changes, diff };
}

function readAction({ clause, text }: UpdateAction, request: UpdateExpressionRequest, stored: Item): Change {
  if (clause === 'REMOVE') return { target: text, outcome: { value: undefined } };
  // "cnt :one" becomes the target "cnt" and the operand ":one". Only the first separator counts,
  // so the rest of the text stays whole in the operand.
  const [target, operandText] = splitOnce(text, clause === 'SET' ? /=/ : /\s+/);
  const operand = toLosslessValue(ownMember(request.ExpressionAttributeValues ?? {}, operandText));
  if (clause === 'SET') {
    // Only a lone placeholder is found among the values. In "total = if_not_exists(total, :one) +
    // :one" the whole right side is looked up as one name, is not found, and becomes a formula.
    if (operand !== undefined) return { target, outcome: { value: operand } };
    return { target, outcome: { formula: operandText }, expression: operandText };
  }
  if (operand === undefined) return { target, outcome: { formula: text }, expression: text };
  const before = valueAtPath(stored, stepsOf(target, request));
  const combine = clause === 'ADD' ? addToValue : deleteFromValue;
  // The result is wrapped in an object so that undefined, as when the last member of a set is
  // deleted, is not mistaken for a failed computation. Only a thrown error leads to the formula.
  const outcome = tryTo(() => ({ value: combine(before, operand) })) ?? {
    formula: `${clause} ${canonicalJson(operand)}`,
  };
  return { target, outcome, expression: text };
}

function splitOnce(text: string, separator: RegExp): [string, string] {
  const match = separator.exec(text);
  if (!match) return [text, ''];
  return [text.slice(0, match.index).trim(), text.slice(match.index + match[0].length).trim()];
}

/** Empty when the text is no path. */
function stepsOf(path: string, { ExpressionAttributeNames }: UpdateExpressionRequest): ItemPath {
  return tryTo(() => parseExpressionPath(path, ExpressionAttributeNames)) ?? [];
}

/** Nothing when the expression cannot be computed here: a report shows what it can. */
function tryTo<T>(compute: () => T): T | undefined {
  try {
    return compute();
  } catch {
    return undefined;
  }
}

function pathText(steps: ItemPath): string {
  // Numbers are list positions: the steps info, lines and 1 give "$.info.lines[1]".
  return steps.reduce<string>(
    (path, step) => (typeof step === 'number' ? `${path}[${step}]` : memberPath(path, step)),
    '$',
  );
}
