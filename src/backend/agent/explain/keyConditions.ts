/*
 * Sorts the terms of a key condition by the attribute they constrain: equality, range, or not
 * understood. `splitTopLevelAnd` cuts the expression, `withoutParentheses` opens a term, and
 * `classifyKeyConditions` calls itself when more than one term is inside.
 */
import type { KeyConditionParts } from './types';

/** A placeholder may be called like a keyword. */
const SIGN_OR_KEYWORD = /[()]|(?<![\p{L}\d_#:])(?:AND|BETWEEN)(?![\p{L}\d_])/giu;

/** The terms of an expression between the ANDs that stand outside parentheses and belong to no BETWEEN. */
function splitTopLevelAnd(expression: string): string[] {
  const terms: string[] = [];
  let start = 0;
  let depth = 0;
  let isBetween = false;
  // In `pk = :pk AND sk BETWEEN :a AND :b` the first AND cuts, BETWEEN sets the flag, and the
  // second AND only clears it, which leaves two terms. Keywords inside parentheses are passed
  // over, and a surplus closing parenthesis cannot push the depth below 0.
  for (const { 0: found, index } of expression.matchAll(SIGN_OR_KEYWORD)) {
    if (found === '(') depth += 1;
    else if (found === ')') depth = Math.max(0, depth - 1);
    else if (depth > 0) continue;
    else if (found.toUpperCase() === 'BETWEEN') isBetween = true;
    else if (isBetween) isBetween = false;
    else {
      terms.push(expression.slice(start, index));
      start = index + found.length;
    }
  }
  return [...terms, expression.slice(start)].map(term => term.trim()).filter(term => term !== '');
}

const ATTRIBUTE = String.raw`(#?[\w.-]+)`;
const VALUE = String.raw`:[\w.-]+`;
const FORMS = [
  { kind: 'equality', form: new RegExp(String.raw`^${ATTRIBUTE}\s*=\s*${VALUE}$`) },
  { kind: 'range', form: new RegExp(String.raw`^${ATTRIBUTE}\s*[<>]=?\s*${VALUE}$`) },
  { kind: 'range', form: new RegExp(String.raw`^${ATTRIBUTE}\s+BETWEEN\s+${VALUE}`, 'i') },
  { kind: 'range', form: new RegExp(String.raw`^begins_with\s*\(\s*${ATTRIBUTE}\s*,`, 'i') },
] as const;

export function classifyKeyConditions(
  expression: string,
  names: Readonly<Record<string, string>> = {},
): KeyConditionParts {
  const parts: KeyConditionParts = { equality: [], range: [], unparsed: [] };
  for (const term of splitTopLevelAnd(expression)) {
    const inside = withoutParentheses(term);
    const terms = splitTopLevelAnd(inside);
    if (terms.length > 1) {
      const { equality, range, unparsed } = classifyKeyConditions(inside, names);
      parts.equality.push(...equality);
      parts.range.push(...range);
      parts.unparsed.push(...unparsed);
      continue;
    }
    // The first form that yields a name wins; its only group is the attribute.
    const match = FORMS.map(({ kind, form }) => ({ kind, name: form.exec(inside)?.[1] })).find(({ name }) => name);
    // The term is kept as written, parentheses included, for the warning. `Object.hasOwn` keeps a
    // name like `constructor` from finding an inherited member; a name without an entry stands for
    // itself.
    if (!match?.name) parts.unparsed.push(term);
    else parts[match.kind].push((Object.hasOwn(names, match.name) && names[match.name]) || match.name);
  }
  return parts;
}

function withoutParentheses(term: string): string {
  if (!term.startsWith('(')) return term;
  let depth = 0;
  // The outer pair goes only if the first parenthesis closes at the very end: `(a) = (b)` stays
  // whole.
  for (const { 0: sign, index } of term.matchAll(/[()]/g)) {
    depth += sign === '(' ? 1 : -1;
    if (depth === 0) return index === term.length - 1 ? term.slice(1, -1).trim() : term;
  }
  return term;
}
