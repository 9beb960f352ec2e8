/*
 * Sorts update entries by clause and writes one DynamoDB update expression, in which a keyword may
 * stand only once. Values go into the shared `placeholders`, problems into the caller's list, and
 * neither stops the writing.
 */
import { isRecord } from '../../../../shared/values/isRecord';
import { type CodeData, type CodeValue, setCode } from './CodeValue';
import { type ExpressionPlaceholders, valueNameOf } from './ExpressionPlaceholders';
import { isNumberText } from './keyValues';
import type { CalculatedValue, UpdateEntry } from './OperationFormData';

const CLAUSES = ['SET', 'REMOVE', 'DELETE'] as const;

/** The update expression; empty when nothing is to be changed, which is a problem. */
export function writeUpdates(
  updates: readonly UpdateEntry[],
  placeholders: ExpressionPlaceholders,
  problems: string[],
): string {
  // Filled in advance, so the clauses come out in the order of `CLAUSES`, whatever the order of
  // the entries.
  const clauses = new Map<string, string[]>(CLAUSES.map(clause => [clause, []]));
  for (const [index, update] of updates.entries()) {
    const report = (problem: string) => void problems.push(`Update expression #${index + 1} ${problem}.`);
    const clause = clauses.get(update.expression ?? '');
    // An entry without a path or a known clause is reported and left out; the numbers of the
    // others stay as the user counts them.
    if (!update.path) report('has no path');
    else if (!clause) report('has an unsupported clause');
    else clause.push(writeUpdate({ ...update, path: update.path }, placeholders, report));
  }
  const written = [...clauses].filter(([, items]) => items.length > 0);
  if (written.length === 0) problems.push('Add at least one update expression.');
  return written.map(([clause, items]) => `${clause} ${items.join(', ')}`).join(' ');
}

function writeUpdate(
  { expression, path, value, values = [] }: UpdateEntry & { path: string },
  placeholders: ExpressionPlaceholders,
  report: (problem: string) => void,
): string {
  const target = placeholders.path(path);
  const name = valueNameOf(path);
  if (expression === 'REMOVE') return target;
  if (expression === 'DELETE') {
    if (values.length === 0) report('has no elements');
    return `${target} ${placeholders.value('del', name, setOf(values))}`;
  }
  if (value === undefined) report('has no value');
  if (!isCalculated(value)) return `${target} = ${placeholders.value('set', name, (value ?? '') as CodeData)}`;

  // `{ sign: -1, dec: 2 }` on `count` gives `#count = #count - :set_count_dec`. The sign alone
  // decides while the number is still missing.
  const isLess = value.sign === -1 || value.dec !== undefined;
  const [operator, suffix, number] = isLess ? ['-', 'dec', value.dec] : ['+', 'inc', value.inc];
  if (typeof number !== 'number') report('has no number');
  const source = placeholders.path(value.attribute || path);
  return `${target} = ${source} ${operator} ${placeholders.value('set', `${name}_${suffix}`, number ?? 0)}`;
}

/** A map may have text members of the same names. */
function isCalculated(value: UpdateEntry['value']): value is CalculatedValue {
  // `Number.isFinite` converts nothing, so the text `'5'` does not count.
  return isRecord(value) && [value.sign, value.inc, value.dec].some(Number.isFinite);
}

function setOf(elements: readonly (string | undefined)[]): CodeValue {
  const texts = elements.map((text = '') => text);
  const numbers = texts.map(text => text.trim());
  // One element that is no number makes all of them texts: `['1', ' 2']` becomes the numbers 1 and
  // 2, `['1', 'a']` stays as typed.
  return setCode(numbers.every(isNumberText) ? numbers.map($number => ({ $number })) : texts);
}
