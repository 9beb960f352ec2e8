/*
 * Cuts a PartiQL statement into tokens from left to right, leaving out blanks and comments and
 * taking the quotes off texts and names. At each position the first form that matches wins, and a
 * place that fits none makes the statement invalid.
 */
import { validationError } from '../../AwsError';

export interface Token {
  kind: 'word' | 'name' | 'text' | 'number' | 'symbol' | 'end';
  /** Without quotes. */
  text: string;
}

/**
 * The order counts: comments come before the symbol "-", and "<=" before "<", or they would fall
 * apart. Numbers have no sign, so -1.5 gives two tokens.
 */
const FORMS: [Token['kind'] | 'nothing', RegExp][] = [
  ['nothing', /\s+|--[^\n]*|\/\*[\s\S]*?\*\//y],
  ['text', /'(?:[^']|'')*'/y],
  ['name', /"(?:[^"]|"")*"/y],
  ['number', /\d+(?:\.\d+)?(?:[eE][+-]?\d+)?/y],
  ['word', /[A-Za-z_]\w*/y],
  ['symbol', /<<|>>|<>|!=|<=|>=|[=<>+\-*?.,:;(){}[\]]/y],
];

export function readTokens(statement: string): Token[] {
  const tokens: Token[] = [];
  let position = 0;
  while (position < statement.length) {
    const [kind, text] = tokenAt(statement, position);
    position += text.length;
    if (kind !== 'nothing') tokens.push({ kind, text: withoutQuotes(kind, text) });
  }
  return tokens;
}

function tokenAt(statement: string, position: number): [Token['kind'] | 'nothing', string] {
  for (const [kind, form] of FORMS) {
    // The patterns are sticky and shared, so each must be told where to look before every use.
    form.lastIndex = position;
    const match = form.exec(statement);
    if (match) return [kind, match[0]];
  }
  throw validationError(`Statement wasn't well formed, can't be processed: unexpected character at ${position + 1}`);
}

function withoutQuotes(kind: string, text: string): string {
  if (kind === 'text') return text.slice(1, -1).replaceAll("''", "'");
  if (kind === 'name') return text.slice(1, -1).replaceAll('""', '"');
  return text;
}
