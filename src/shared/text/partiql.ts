import type { StatementKind } from '../protocol/tables';

/** The quote that a character stands in, its opening and closing quotes included; empty outside. */
export type PartiqlQuote = '' | "'" | '"';

export type PartiqlVisitor = (character: string, position: number, quote: PartiqlQuote) => void;

const KINDS: { [word: string]: StatementKind } = {
  SELECT: 'select',
  INSERT: 'insert',
  UPDATE: 'update',
  DELETE: 'delete',
};

/** A string, a quoted name, a word or number, a comparison, or any other sign. Quotes may lack their end. */
const TOKEN = /'(?:[^']|'')*'?|"(?:[^"]|"")*"?|[\w-]+|[<>=!]+|\S/g;

/** Shows the visitor every character outside comments. A block comment counts as one blank. */
export function walkPartiql(text: string, visit: PartiqlVisitor): void {
  for (let position = 0; position < text.length; position++) {
    const character = text[position]!;
    if (character === "'" || character === '"') {
      position = walkQuoted(text, position, visit);
    } else if (text.startsWith('--', position)) {
      position = endOf(text, '\n', position) - 1;
    } else if (text.startsWith('/*', position)) {
      visit(' ', position, '');
      position = endOf(text, '*/', position + 2) + 1;
    } else {
      visit(character, position, '');
    }
  }
}

/** Returns the position of the closing quote. A doubled quote stands for one and closes nothing. */
function walkQuoted(text: string, openingQuote: number, visit: PartiqlVisitor): number {
  const quote = text[openingQuote] as "'" | '"';
  visit(quote, openingQuote, quote);
  for (let position = openingQuote + 1; position < text.length; position++) {
    visit(text[position]!, position, quote);
    if (text[position] !== quote) continue;
    if (text[position + 1] !== quote) return position;
    visit(quote, ++position, quote);
  }
  return text.length;
}

function endOf(text: string, mark: string, start: number): number {
  const end = text.indexOf(mark, start);
  return end < 0 ? text.length : end;
}

export function stripStatementComments(text: string): string {
  let stripped = '';
  walkPartiql(text, character => {
    stripped += character;
  });
  return stripped;
}

/** The statements between the semicolons, with their comments; none for a text without any. */
export function splitPartiqlStatements(text: string): string[] {
  const ends: number[] = [];
  walkPartiql(text, (character, position, quote) => {
    if (character === ';' && !quote) ends.push(position);
  });
  return [...ends, text.length]
    .map((end, index) => text.slice(index === 0 ? 0 : ends[index - 1]! + 1, end).trim())
    .filter(statement => stripStatementComments(statement).trim() !== '');
}

export function partiqlStatementKind(statement: string): StatementKind {
  const [, word = ''] = /^\s*([A-Za-z]+)/.exec(stripStatementComments(statement)) ?? [];
  return KINDS[word.toUpperCase()] ?? 'unknown';
}

export function isWriteStatement(statement: string): boolean {
  return ['insert', 'update', 'delete'].includes(partiqlStatementKind(statement));
}

/** The words and signs of a text without its comments; quoted ones keep their quotes. */
export function partiqlTokens(text: string): string[] {
  return stripStatementComments(text).match(TOKEN) ?? [];
}

/** The name that a token stands for; nothing for strings and signs. */
export function partiqlName(token: string | undefined): string | undefined {
  if (token?.startsWith('"')) return token.replace(/^"|"$/g, '').replaceAll('""', '"');
  return token && /^[\w-]+$/.test(token) ? token : undefined;
}

/** What a statement reads or writes; nothing when it names no table. */
export function partiqlTarget(statement: string): { tableName: string; indexName?: string } | undefined {
  const kind = partiqlStatementKind(statement);
  const keyword = kind === 'insert' ? 'INTO' : kind === 'update' ? 'UPDATE' : 'FROM';
  const tokens = partiqlTokens(statement);
  const keywordAt = tokens.findIndex(token => token.toUpperCase() === keyword);
  if (keywordAt < 0) return undefined;
  const [table, dot, index] = tokens.slice(keywordAt + 1);
  const tableName = partiqlName(table);
  const indexName = dot === '.' ? partiqlName(index) : undefined;
  return tableName ? { tableName, ...(indexName && { indexName }) } : undefined;
}
