import { type CsvError, type Info, Parser } from 'csv-parse';
import { countOf } from '../../../../shared/text/countOf';
import { isJson } from '../../../../shared/text/isJson';
import type { LosslessValue } from '../../../../shared/values';
import { checkCsvHeader } from '../rows/checkCsvHeader';
import { type FileHints, MAX_ROW_BYTES, type RowParser, TOO_LONG } from './RowParser';
import { readCsvCell } from './readCsvCell';

type Cell = LosslessValue | undefined;

/** The parser behind the library's stream. */
interface ParserCore {
  readonly info: Info;
  readonly state: { readonly wasQuoting: boolean };
  __cast(text: string): [undefined, Cell];
  parse(bytes: Buffer | undefined, isEnd: boolean, push: (cells: Cell[]) => void, close: () => void): Error | undefined;
}

/** Reads the lines of a CSV file, of which the first names the columns. */
export class CsvRowParser implements RowParser {
  readonly #core: ParserCore;
  /** A row without values; nothing until the header is read. */
  #emptyRow: Record<string, Cell> | undefined;
  #columns: string[] = [];
  #rowCount = 0;
  /** Quotes tell texts from other values when something has none, but no text is without. */
  #hasBareName = false;
  #hasBareCell = false;
  #hasBareText = false;
  /** Some text has quotes that it does not need. */
  #hasFreeQuotes = false;
  /** By column, how many texts look like JSON, and how many do not. */
  readonly #jsonTexts: number[] = [];
  readonly #plainTexts: number[] = [];
  readonly #hasJson: boolean[] = [];

  constructor(private readonly keyNames: readonly string[]) {
    const options = {
      bom: true,
      // Who means the blanks around a text puts quotes around them.
      trim: true,
      skip_empty_lines: true,
      relax_column_count: true,
      max_record_size: MAX_ROW_BYTES,
    };
    this.#core = (new Parser({ ...options, cast: () => {} }) as unknown as { api: ParserCore }).api;
    // The library's own way to tell quoted cells describes the whole parser anew for each: that takes five times as
    // long as to parse them.
    const { info, state } = this.#core;
    this.#core.__cast = text => {
      const { wasQuoting } = state;
      if (info.records === 0) {
        if (!wasQuoting) this.#hasBareName = true;
        return [undefined, text];
      }
      const cell = readCsvCell(text, wasQuoting);
      if (wasQuoting) this.#hasFreeQuotes ||= !/[",\r\n]/.test(text);
      else if (cell !== undefined) {
        this.#hasBareCell = true;
        if (typeof cell === 'string') this.#hasBareText = true;
      }
      return [undefined, cell];
    };
  }

  get hints(): FileHints {
    const tellsTexts = this.#hasFreeQuotes && this.#hasBareCell && !this.#hasBareText;
    if (this.#hasBareText || !(this.#hasBareName || this.#hasBareCell)) {
      return { jsonColumns: undefined, textColumnsWithJson: [], tellsTexts };
    }
    // One text must not turn the lists or maps of all other rows into texts.
    const isMostlyJson = (index: number) => this.#jsonTexts[index]! > this.#plainTexts[index]!;
    return {
      jsonColumns: this.#columns.filter((_name, index) => isMostlyJson(index)),
      textColumnsWithJson: this.#columns.filter((_name, index) => this.#hasJson[index] && !isMostlyJson(index)),
      tellsTexts,
    };
  }

  get place(): string {
    return this.#emptyRow ? `Row ${this.#rowCount + 1} below the header` : 'The header row';
  }

  read(piece: Buffer): unknown[] {
    return this.#parse(piece, false);
  }

  end(): unknown[] {
    const rows = this.#parse(undefined, true);
    if (!this.#emptyRow) throw new Error('CSV import file is empty; expected a header row.');
    return rows;
  }

  #parse(piece: Buffer | undefined, isEnd: boolean): unknown[] {
    const rows: unknown[] = [];
    const addRow = (cells: Cell[]) => {
      if (this.#emptyRow) rows.push(this.#toRow(cells));
      else this.#readHeader(cells);
    };
    const failure = this.#core.parse(piece, isEnd, addRow, () => {});
    if (failure) throw new Error(`${this.place} ${reasonOf(failure as CsvError)}`);
    return rows;
  }

  #readHeader(cells: Cell[]): void {
    this.#columns = checkCsvHeader(cells as string[], this.keyNames);
    this.#emptyRow = Object.fromEntries(this.#columns.map(name => [name, undefined]));
    for (const counts of [this.#jsonTexts, this.#plainTexts]) counts.push(...this.#columns.map(() => 0));
  }

  #toRow(cells: Cell[]): object {
    const columns = this.#columns;
    if (cells.length !== columns.length) {
      throw new Error(
        `${this.place} has ${countOf(cells.length, 'cell')}, but the header has ${countOf(columns.length, 'cell')}.`,
      );
    }
    // A copy by spreading has every name as a member of its own, so that writing to "__proto__" is safe.
    const row = { ...this.#emptyRow };
    for (let index = 0; index < cells.length; index++) {
      const cell = cells[index];
      row[columns[index]!] = cell;
      if (typeof cell === 'string') this.#noteText(index, cell);
    }
    // No key is a boolean, but a text may be "true".
    for (const name of this.keyNames) if (typeof row[name] === 'boolean') row[name] = String(row[name]);
    this.#rowCount += 1;
    return row;
  }

  #noteText(index: number, text: string): void {
    if (looksLikeJson(text)) {
      this.#jsonTexts[index]! += 1;
      this.#hasJson[index] ||= !WITH_TYPE.test(text) && isJson(text);
    } else {
      this.#plainTexts[index]! += 1;
    }
  }
}

/** Whether a text may be a list or an object in JSON. */
function looksLikeJson(text: string): boolean {
  return (text.startsWith('{') && text.endsWith('}')) || (text.startsWith('[') && text.endsWith(']'));
}

/** Such a text is read as the value that it names, whatever else its column holds. */
const WITH_TYPE = /^\{"\$(?:binary|set|map)":/;

const TEXT_BEHIND_QUOTE = 'has text between a closing quote and the next comma. Quotes inside a cell are doubled.';
const REASONS: { readonly [code: string]: string } = {
  CSV_QUOTE_NOT_CLOSED: 'has a cell whose closing quote is missing.',
  CSV_INVALID_CLOSING_QUOTE: TEXT_BEHIND_QUOTE,
  CSV_NON_TRIMABLE_CHAR_AFTER_CLOSING_QUOTE: TEXT_BEHIND_QUOTE,
  INVALID_OPENING_QUOTE: 'has a quote inside a cell that does not begin with one. Quotes inside a cell are doubled.',
  CSV_MAX_RECORD_SIZE: `${TOO_LONG} A closing quote may be missing.`,
};

function reasonOf({ code, message }: CsvError): string {
  return REASONS[code] ?? `cannot be read: ${message}`;
}
