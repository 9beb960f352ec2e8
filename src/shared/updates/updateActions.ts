import { UnsupportedUpdateError } from './UnsupportedUpdateError';

const KEYWORDS = ['SET', 'REMOVE', 'ADD', 'DELETE'] as const;

/** One change of an update expression: "#a = :a" of a SET clause, for instance. */
export interface UpdateAction {
  clause: (typeof KEYWORDS)[number];
  text: string;
}

/** "SET a = :a, b = :b REMOVE c" as three actions. */
export function updateActionsOf(expression: string): UpdateAction[] {
  const clauses: UpdateAction[] = [];
  let depth = 0;
  for (const token of expression.trim().split(/\s+/)) {
    const keyword = depth === 0 ? KEYWORDS.find(name => name === token.toUpperCase()) : undefined;
    const clause = clauses.at(-1);
    if (keyword) clauses.push({ clause: keyword, text: '' });
    else if (clause) clause.text += ` ${token}`;
    else throw new UnsupportedUpdateError(`Unexpected token "${token}" before the first clause.`);
    depth += token.split('(').length - token.split(')').length;
  }
  return clauses.flatMap(({ clause, text }) =>
    splitOutsideParentheses(text, ',').map(action => ({ clause, text: action })),
  );
}

/** The trimmed pieces between the separators that stand in no parentheses, without empty ones. */
export function splitOutsideParentheses(text: string, separator: string): string[] {
  const pieces = [''];
  let depth = 0;
  for (const character of text) {
    if (character === '(') depth++;
    if (character === ')') depth--;
    if (character === separator && depth === 0) pieces.push('');
    else pieces[pieces.length - 1] += character;
  }
  return pieces.map(piece => piece.trim()).filter(piece => piece !== '');
}
