/*
 * Turns PartiQL text into DynamoDB expression strings in a single pass over its tokens. Callers
 * ask for the parts in the order in which the statement has them, since the position only moves
 * forward. Names and constants are replaced by placeholders collected in two shared maps, so the
 * maps have to be fetched after the last part has been read. For a condition it also lists simple
 * comparisons, from which a caller can build key conditions. Malformed input ends in a validation
 * error.
 */
import { type AwsError, validationError } from '../../AwsError';
import type { Members } from '../../awsCall';
import type { Attribute, Item } from '../dynalite';
import { readTokens, type Token } from './tokens';

/**
 * Stands for whatever lies past the last token, so that callers can look at its kind without
 * checking for undefined.
 */
const NOTHING: Token = { kind: 'end', text: '' };
/**
 * Bare words that are constants; other bare words are taken for attribute names.
 */
const VALUE_WORDS = ['TRUE', 'FALSE', 'NULL'];
/**
 * The order doesn't matter, although "<" comes before "<=": whole tokens are compared, not
 * prefixes.
 */
const OPERATORS = ['AND', 'OR', 'BETWEEN', 'IN', '=', '<>', '<', '<=', '>', '>=', '+', '-'];

/** The operators by the names that key conditions have for them. */
const COMPARISONS: Record<string, string> = {
  '=': 'EQ',
  '<': 'LT',
  '<=': 'LE',
  '>': 'GT',
  '>=': 'GE',
  BETWEEN: 'BETWEEN',
};

export interface Comparison {
  attribute: string;
  operator: string;
  values: Attribute[];
}

export interface Condition {
  text: string;
  /** What it asks of single attributes; every item that it lets through fulfils all of them. */
  comparisons: Comparison[];
}

/** Reads a statement from left to right and writes its parts as the expressions that DynamoDB's other operations take. */
export class StatementReader {
  readonly #tokens: Token[];
  readonly #parameters: Attribute[];
  #position = 0;
  /**
   * Placeholder to name, such as "#n0" to "id". The values below work the same way with ":v0".
   */
  readonly #names: Record<string, string> = {};
  readonly #values: Record<string, Attribute> = {};

  constructor(statement: string, parameters: readonly Attribute[]) {
    this.#tokens = readTokens(statement);
    // Copied because each "?" removes the first parameter from the array.
    this.#parameters = [...parameters];
  }

  /** The names and values that the expressions written so far refer to. */
  placeholders(): Members {
    return {
      ...(Object.keys(this.#names).length > 0 && { ExpressionAttributeNames: this.#names }),
      ...(Object.keys(this.#values).length > 0 && { ExpressionAttributeValues: this.#values }),
    };
  }

  /** Moves on when the next tokens are these words or symbols, in any letter case. */
  skip(...texts: string[]): boolean {
    // All texts are checked before the position moves, so a partial match consumes nothing. They
    // have to be given in upper case, as only the token is converted.
    if (!texts.every((text, offset) => this.#isNext(text, offset))) return false;
    this.#position += texts.length;
    return true;
  }

  expect(...texts: string[]): void {
    if (!this.skip(...texts)) throw this.#unexpected(texts.join(' '));
  }

  expectEnd(): void {
    this.skip(';');
    if (this.#next().kind !== 'end') throw this.#unexpected('the end');
  }

  name(): string {
    const token = this.#take();
    if (token.kind !== 'name' && token.kind !== 'word') throw this.#unexpected('a name');
    return token.text;
  }

  /** A path into an item, as in an expression: "#n0.#n1[2]". */
  path(): string {
    let path = this.placeholderOf(this.name());
    for (;;) {
      if (this.skip('.')) path += `.${this.placeholderOf(this.name())}`;
      else if (this.skip('[')) {
        path += `[${this.#take().text}]`;
        this.expect(']');
      } else return path;
    }
  }

  /** A calculation or a condition, up to the first word or symbol that cannot belong to it. */
  expression(): string {
    return this.#expressionParts().join(' ');
  }

  /** What stands behind WHERE. */
  condition(): Condition {
    const parts = this.#expressionParts();
    // With OR, an item may pass without fulfilling a given comparison, so none is reported.
    // Parentheses are read as one part: "a = 1 AND (b = 2 OR c = 3)" still reports a = 1, and
    // nothing from inside them.
    return { text: parts.join(' '), comparisons: parts.includes('OR') ? [] : this.#comparisons(parts) };
  }

  /** The name as expressions have to write it. */
  placeholderOf(name: string): string {
    // A name used before keeps its placeholder, so "a.a" becomes "#n0.#n0" and the count stays
    // right for numbering the next new name.
    const known = Object.entries(this.#names).find(([, other]) => other === name);
    const placeholder = known?.[0] ?? `#n${Object.keys(this.#names).length}`;
    this.#names[placeholder] = name;
    return placeholder;
  }

  value(): Attribute {
    const token = this.#take();
    if (token.kind === 'text') return { S: token.text };
    if (token.kind === 'number') return { N: token.text };
    switch (token.text.toUpperCase()) {
      case '-':
        // A minus sign that is a token of its own: "-" and "5" become { N: "-5" }.
        return { N: `-${this.#take().text}` };
      case '?':
        return this.#parameter();
      case 'TRUE':
      case 'FALSE':
        return { BOOL: token.text.toUpperCase() === 'TRUE' };
      case 'NULL':
        return { NULL: true };
      case '{':
        return { M: this.#mapMembers() };
      case '[':
        return { L: this.#list(']') };
      case '<<':
        return toSet(this.#list('>>'));
      default:
        throw this.#unexpected('a value');
    }
  }

  #expressionParts(): string[] {
    const parts = [this.#operand()];
    // Operands and operators alternate, starting and ending with an operand. Precedence isn't
    // worked out here; it is left to whoever parses the resulting text.
    for (let operator = this.#operator(); operator; operator = this.#operator()) {
      parts.push(operator, operator === 'IN' ? this.#choices() : this.#operand());
    }
    return parts;
  }

  #comparisons(parts: readonly string[]): Comparison[] {
    return parts.flatMap((part, position) => {
      // A function call is a single part, so it is recognised by its finished text. The pattern
      // wants one plain name and one constant; a nested path such as "#n0.#n1" doesn't match.
      const [, prefixed, prefix] = /^begins_with\((#n\d+), (:v\d+)\)$/.exec(part) ?? [];
      if (prefixed && prefix) return this.#comparison(prefixed, 'BEGINS_WITH', [prefix]);
      // For "a BETWEEN 1 AND 5" the parts are #n0, BETWEEN, :v0, AND, :v1. Seen from #n0, the
      // operator is BETWEEN, first is :v0, the AND is passed over and second is :v1.
      const [operator = '', first = '', , second = ''] = parts.slice(position + 1);
      const comparison = COMPARISONS[operator];
      return comparison ? this.#comparison(part, comparison, operator === 'BETWEEN' ? [first, second] : [first]) : [];
    });
  }

  /** Nothing unless it compares one attribute with constants. */
  #comparison(path: string, operator: string, operands: string[]): Comparison[] {
    // Only a lone placeholder is a key of the map. "NOT #n0" and "#n0.#n1" find nothing, so
    // neither a negated nor a nested comparison is reported.
    const attribute = this.#names[path];
    const values = operands.map(operand => this.#values[operand]).filter(value => value !== undefined);
    return attribute !== undefined && values.length === operands.length ? [{ attribute, operator, values }] : [];
  }

  #operand(): string {
    if (this.skip('NOT')) return `NOT ${this.#operand()}`;
    if (this.skip('(')) return `(${this.#listed(')', () => this.expression()).join(', ')})`;
    const { kind, text } = this.#next();
    // Has to come before the test for a path, or the function's name would be read as an
    // attribute.
    if (kind === 'word' && this.#isNext('(', 1)) return this.#functionCall();
    const isPath = kind === 'name' || (kind === 'word' && !VALUE_WORDS.includes(text.toUpperCase()));
    return isPath ? this.#testedPath() : this.#placeholderFor(this.value());
  }

  #operator(): string | undefined {
    // Expressions know only "<>" for inequality.
    if (this.skip('!=')) return '<>';
    return OPERATORS.find(operator => this.skip(operator));
  }

  #choices(): string {
    // The choices of IN may stand in square brackets or in parentheses; the result has parentheses
    // in both cases.
    const end = this.skip('[') ? ']' : ')';
    if (end === ')') this.expect('(');
    return `(${this.#listed(end, () => this.expression()).join(', ')})`;
  }

  #functionCall(): string {
    // Function names are in lower case in expressions, and the search for begins_with relies on
    // that too.
    const name = this.name().toLowerCase();
    this.expect('(');
    return `${name}(${this.#listed(')', () => this.expression()).join(', ')})`;
  }

  #testedPath(): string {
    const path = this.path();
    if (!this.skip('IS')) return path;
    const isNegated = this.skip('NOT');
    // MISSING asks whether the attribute is there at all, while NULL below asks for a stored value
    // of type NULL. "a IS NOT MISSING" becomes "attribute_exists(#n0)".
    if (this.skip('MISSING')) return `${isNegated ? 'attribute_exists' : 'attribute_not_exists'}(${path})`;
    this.expect('NULL');
    return `${isNegated ? 'NOT ' : ''}attribute_type(${path}, ${this.#placeholderFor({ S: 'NULL' })})`;
  }

  #mapMembers(): Item {
    const members = this.#listed('}', () => {
      const name = this.#take().text;
      this.expect(':');
      return [name, this.value()] as const;
    });
    return Object.fromEntries(members);
  }

  #list(end: string): Attribute[] {
    return this.#listed(end, () => this.value());
  }

  #listed<T>(end: string, readOne: () => T): T[] {
    const found: T[] = [];
    // An empty list is allowed, a trailing comma is not. An unclosed list can't loop forever: at
    // the end of the statement, either the comma or the next member is missing and raises the
    // error.
    while (!this.skip(end)) {
      if (found.length > 0) this.expect(',');
      found.push(readOne());
    }
    return found;
  }

  #parameter(): Attribute {
    // Parameters are used up in the order of the question marks in the statement.
    const value = this.#parameters.shift();
    if (value) return value;
    throw validationError("Number of parameters in request and statement don't match.");
  }

  #placeholderFor(value: Attribute): string {
    // Every constant gets a new placeholder, even if an equal one exists.
    const placeholder = `:v${Object.keys(this.#values).length}`;
    this.#values[placeholder] = value;
    return placeholder;
  }

  /**
   * Tokens of kind "name" never match, so a name that is spelled like a keyword stays a name.
   */
  #isNext(text: string, offset = 0): boolean {
    const token = this.#tokens[this.#position + offset];
    return (token?.kind === 'word' || token?.kind === 'symbol') && token.text.toUpperCase() === text;
  }

  #next(): Token {
    return this.#tokens[this.#position] ?? NOTHING;
  }

  #take(): Token {
    const token = this.#next();
    this.#position += 1;
    return token;
  }

  #unexpected(wanted: string): AwsError {
    const { text } = this.#next();
    return validationError(`Statement wasn't well formed, can't be processed: ${wanted} expected before "${text}"`);
  }
}

function toSet(members: Attribute[]): Attribute {
  // The first member decides the type: members of type N give NS. An empty set counts as a set of
  // strings.
  const [type = 'S'] = Object.keys(members[0] ?? {});
  return { [`${type}S`]: members.map(member => member[type]) };
}
