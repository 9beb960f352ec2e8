import type { SimulatedChange } from '../../../shared/protocol/operationErrors';
import {
  canonicalJson,
  type Item,
  isNumberTag,
  isSetTag,
  type LosslessValue,
  toLosslessValue,
} from '../../../shared/values';
import { addNumbers } from './addNumbers';
import { ItemDiff, identityOf, memberOf, memberPath, membersOf } from './ItemDiff';
import { cutText, PreviewBudget, previewValue } from './preview';

export interface UpdateExpressionRequest {
  UpdateExpression?: string | undefined;
  ExpressionAttributeNames?: Record<string, string> | undefined;
  ExpressionAttributeValues?: Item | undefined;
}

type PathStep = string | number;

/** What a clause leaves at its path: a value, nothing, or something that only the service can compute. */
type Outcome = { value: LosslessValue | undefined } | { formula: string };

interface Clause {
  action: string;
  text: string;
}

interface Change {
  /** The path as it stands in the expression. */
  target: string;
  outcome: Outcome;
  expression?: string;
}

/** Applies an update expression to the stored item, as far as that is possible without the service. */
export function simulateUpdate(request: UpdateExpressionRequest, stored: Item) {
  const budget = new PreviewBudget();
  const changes: SimulatedChange[] = [];
  const diff = new ItemDiff();
  for (const clause of clausesOf(request.UpdateExpression ?? '')) {
    if (diff.isFull) break;
    const { target, outcome, expression } = readClause(clause, request, stored);
    const steps = stepsOf(target, request.ExpressionAttributeNames);
    const path = steps.length > 0 ? pathText(steps) : `$[${JSON.stringify(target)}]`;
    const change: SimulatedChange = { action: clause.action, path };
    if ('formula' in outcome) {
      change.value = { $type: 'expression', value: cutText(outcome.formula) };
      diff.addEntry(path, valueAt(stored, steps), change.value);
    } else {
      if (outcome.value !== undefined) change.value = previewValue(outcome.value, budget);
      diff.addValues(valueAt(stored, steps), outcome.value, path);
    }
    if (expression !== undefined) change.expression = cutText(expression);
    changes.push(change);
  }
  return { changes, diff };
}

/** "SET a = :a, b = :b REMOVE c" as three clauses. */
function clausesOf(expression: string): Clause[] {
  const [, ...parts] = expression.split(/(?:^|\s+)(SET|REMOVE|ADD|DELETE)\s+/);
  const clauses: Clause[] = [];
  for (let index = 0; index + 1 < parts.length; index += 2) {
    for (const text of splitAtCommas(parts[index + 1]!)) clauses.push({ action: parts[index]!, text });
  }
  return clauses;
}

/** Splits at the commas outside parentheses. */
function splitAtCommas(text: string): string[] {
  const pieces = [''];
  let depth = 0;
  for (const character of text) {
    if (character === '(') depth++;
    if (character === ')') depth--;
    if (character === ',' && depth === 0) pieces.push('');
    else pieces[pieces.length - 1] += character;
  }
  return pieces.map(piece => piece.trim()).filter(piece => piece !== '');
}

function readClause({ action, text }: Clause, request: UpdateExpressionRequest, stored: Item): Change {
  if (action === 'REMOVE') return { target: text, outcome: { value: undefined } };
  const [target, operandText] = splitOnce(text, action === 'SET' ? /=/ : /\s+/);
  const operand = toLosslessValue(memberOf(request.ExpressionAttributeValues ?? {}, operandText));
  if (action === 'SET') {
    if (operand !== undefined) return { target, outcome: { value: operand } };
    return { target, outcome: { formula: operandText }, expression: operandText };
  }
  if (operand === undefined) return { target, outcome: { formula: text }, expression: text };
  const before = valueAt(stored, stepsOf(target, request.ExpressionAttributeNames));
  const outcome = combine(action, before, operand) ?? { formula: `${action} ${canonicalJson(operand)}` };
  return { target, outcome, expression: text };
}

function splitOnce(text: string, separator: RegExp): [string, string] {
  const match = separator.exec(text);
  if (!match) return [text, ''];
  return [text.slice(0, match.index).trim(), text.slice(match.index + match[0].length).trim()];
}

/** The result of ADD and DELETE; nothing when the two values do not go together. */
function combine(action: string, before: LosslessValue | undefined, operand: LosslessValue): Outcome | undefined {
  if (action === 'ADD' && isNumber(operand) && (before === undefined || isNumber(before))) {
    return { value: addNumbers(before ?? 0, operand) };
  }
  if (!isSetTag(operand) || !(before === undefined || isSetTag(before))) return undefined;
  const members = before?.$set ?? [];
  const identities = new Set((action === 'ADD' ? members : operand.$set).map(identityOf));
  const isOther = (member: LosslessValue) => !identities.has(identityOf(member));
  const left = action === 'ADD' ? [...members, ...operand.$set.filter(isOther)] : members.filter(isOther);
  // DynamoDB has no empty sets: the attribute goes with its last member.
  return { value: left.length > 0 ? { $set: left } : undefined };
}

function isNumber(value: LosslessValue): boolean {
  return typeof value === 'number' || isNumberTag(value);
}

/** "#n.lines[2]" as its names and indexes. */
function stepsOf(path: string, names: Record<string, string> = {}): PathStep[] {
  return [...path.matchAll(/\[(\d+)\]|#?[\w-]+/g)].map(([name, index]) => {
    if (index !== undefined) return Number(index);
    return Object.hasOwn(names, name) ? names[name]! : name;
  });
}

function pathText(steps: PathStep[]): string {
  return steps.reduce<string>(
    (path, step) => (typeof step === 'number' ? `${path}[${step}]` : memberPath(path, step)),
    '$',
  );
}

function valueAt(item: Item, [first, ...steps]: PathStep[]): LosslessValue | undefined {
  let value = typeof first === 'string' ? memberOf(item, first) : undefined;
  for (const step of steps) {
    if (typeof step === 'number') value = Array.isArray(value) ? value[step] : undefined;
    else value = memberOf(membersOf(value) ?? {}, step);
  }
  return value;
}
