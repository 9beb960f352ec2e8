import { repeatedNameIn } from '../../../../shared/text/repeatedNameIn';
import { parseLosslessJson } from '../../../../shared/values';
import { MAX_ROW_BYTES, type RowParser, TOO_LONG } from './RowParser';

const QUOTE = 34;
const COMMA = 44;
const BACKSLASH = 92;
const COLON = 58;
const [OPENING_BRACKET, CLOSING_BRACKET, OPENING_BRACE, CLOSING_BRACE] = [91, 93, 123, 125];
const BYTE_ORDER_MARK = '\ufeff';

/** Reads the elements of the one array that a JSON file must hold. */
export class JsonRowParser implements RowParser {
  /** A text is a text. */
  readonly hints = { jsonColumns: [], textColumnsWithJson: [], tellsTexts: true };
  #state: 'before' | 'inside' | 'after' = 'before';
  /** The brackets that have to close what is open, the array's own first. */
  readonly #closing: number[] = [];
  #isInText = false;
  #isEscaped = false;
  /** What the row being read has in earlier pieces. */
  #earlier: Buffer[] = [];
  #earlierBytes = 0;
  /** How many names with a value the row being read has so far. */
  #nameCount = 0;
  #rowCount = 0;
  /** What is wrong behind the rows that were given last. */
  #failure: unknown;

  get place(): string {
    return `Row ${this.#rowCount + 1}`;
  }

  read(piece: Buffer): unknown[] {
    if (this.#failure) throw this.#failure;
    const rows: unknown[] = [];
    try {
      this.#readInto(rows, piece);
    } catch (failure) {
      if (rows.length === 0) throw failure;
      this.#failure = failure;
    }
    return rows;
  }

  #readInto(rows: unknown[], piece: Buffer): void {
    let start = this.#state === 'before' ? this.#findArray(piece) : 0;
    let index = start;
    while (index < piece.length && this.#state === 'inside') {
      const end = this.#findEndOfRow(piece, index);
      if (end === piece.length) break;
      this.#addRow(rows, piece.subarray(start, end), piece[end] === CLOSING_BRACKET);
      index = end + 1;
      start = index;
    }
    if (this.#state === 'inside') this.#keep(piece.subarray(start));
    else if (this.#state === 'after' && !isBlank(piece.subarray(start))) {
      throw new Error('JSON import contains data after the top-level array.');
    }
  }

  end(): unknown[] {
    if (this.#failure) throw this.#failure;
    if (this.#state === 'before') throw new Error('JSON import file is empty; expected a top-level array.');
    if (this.#state === 'inside') {
      throw new Error(`JSON import ended before the top-level array was complete. ${this.place} is the last one.`);
    }
    return [];
  }

  /** Gives where the content of the array begins. */
  #findArray(piece: Buffer): number {
    const text = piece.toString();
    const start = text.search(/[^ \t\r\n\ufeff]/);
    if (start < 0) return piece.length;
    if (text[start] !== '[' || text.lastIndexOf(BYTE_ORDER_MARK, start) > 0) {
      throw new Error('JSON imports must contain one top-level array of objects.');
    }
    this.#state = 'inside';
    this.#closing.push(CLOSING_BRACKET);
    return piece.indexOf(OPENING_BRACKET) + 1;
  }

  /** Gives where the comma or the bracket behind the row stands, or the length of the piece. */
  #findEndOfRow(piece: Buffer, start: number): number {
    const closing = this.#closing;
    for (let index = start; index < piece.length; index++) {
      const byte = piece[index]!;
      if (this.#isInText) {
        if (this.#isEscaped) this.#isEscaped = false;
        else if (byte === BACKSLASH) this.#isEscaped = true;
        else if (byte === QUOTE) this.#isInText = false;
      } else if (byte === QUOTE) this.#isInText = true;
      else if (byte === COLON) this.#nameCount += 1;
      else if (byte === COMMA && closing.length === 1) return index;
      else if (byte === OPENING_BRACE) closing.push(CLOSING_BRACE);
      else if (byte === OPENING_BRACKET) closing.push(CLOSING_BRACKET);
      else if (byte === CLOSING_BRACE || byte === CLOSING_BRACKET) {
        if (closing.pop() !== byte) {
          throw new Error(`JSON import has mismatched or unbalanced brackets. See row ${this.#rowCount + 1}.`);
        }
        if (closing.length === 0) return index;
      }
    }
    return piece.length;
  }

  #addRow(rows: unknown[], lastPart: Buffer, isLast: boolean): void {
    this.#keep(lastPart);
    const source = this.#earlier.length === 1 ? lastPart : Buffer.concat(this.#earlier);
    this.#earlier = [];
    this.#earlierBytes = 0;
    if (isLast) this.#state = 'after';
    if (isLast && this.#rowCount === 0 && isBlank(source)) return;
    const row = this.#parseRow(source.toString());
    // To look at every name of a large file would take longer than to parse it.
    const repeated = countMembers(row) < this.#nameCount ? repeatedNameIn(source.toString()) : undefined;
    if (repeated !== undefined) throw new Error(`${this.place} has "${repeated}" twice in the same object.`);
    rows.push(row);
    this.#nameCount = 0;
    this.#rowCount += 1;
  }

  #parseRow(text: string): unknown {
    try {
      return parseLosslessJson(text);
    } catch (failure) {
      throw new Error(`${this.place} is not valid JSON: ${(failure as Error).message}`);
    }
  }

  #keep(part: Buffer): void {
    this.#earlier.push(part);
    this.#earlierBytes += part.length;
    if (this.#earlierBytes > MAX_ROW_BYTES) throw new Error(`${this.place} ${TOO_LONG}`);
  }
}

/** Not counting those that only stand for a long number. */
function countMembers(value: unknown): number {
  if (typeof value !== 'object' || value === null) return 0;
  let count = 0;
  const isList = Array.isArray(value);
  for (const name in value) {
    if (!isList && name !== '$number') count += 1;
    count += countMembers((value as Record<string, unknown>)[name]);
  }
  return count;
}

function isBlank(bytes: Buffer): boolean {
  return /^[ \t\r\n]*$/.test(bytes.toString());
}
