import { type Item, isNumberTag, isValueTag, type LosslessValue } from '../../../shared/values';
import { isOwnMark } from './ownMarks';
import { Sign, type TextBytes } from './TextBytes';

const QUOTES = /"/g;
/** Text that JSON writes as it is. */
const PLAIN_TEXT = /^[ !#-[\]-\ud7ff\ue000-\uffff]*$/;

/** Turns items into the lines of one CSV file. */
export class CsvLines {
  readonly #columns: string[] = [];
  readonly #known = new Set<string>();

  get columnCount(): number {
    return this.#columns.length;
  }

  addColumnsOf(row: Item): void {
    let next = 0;
    for (const name in row) {
      // Nearly all items have the same attributes.
      if (this.#columns[next] === name) next++;
      else if (!this.#known.has(name) && !isOwnMark(name)) next = this.#addColumn(name);
    }
  }

  #addColumn(name: string): number {
    this.#known.add(name);
    return this.#columns.push(name);
  }

  header(): string {
    const names = this.#columns.map(name => (/[",\r\n]/.test(name) ? `"${withDoubledQuotes(name)}"` : name));
    return `${names.join(',')}\n`;
  }

  addRow(file: TextBytes, row: Item): void {
    let column = 0;
    const columns = this.#columns;
    if (this.#isInOrder(row)) {
      for (const name in row) {
        for (; columns[column] !== name; column++) file.addSign(Sign.COMMA);
        addCell(file, row[name]);
      }
      for (; column < columns.length - 1; column++) file.addSign(Sign.COMMA);
    } else {
      for (const name of columns) {
        if (column++ > 0) file.addSign(Sign.COMMA);
        if (Object.hasOwn(row, name)) addCell(file, row[name]);
      }
    }
    file.addSign(Sign.LINE_FEED);
  }

  #isInOrder(row: Item): boolean {
    const columns = this.#columns;
    let column = 0;
    for (const name in row) {
      while (columns[column] !== name) if (++column >= columns.length) return false;
    }
    return true;
  }
}

/** An item as one row; what is no map stands in the column "value". */
export function toRow(item: LosslessValue): Item {
  const isMap = typeof item === 'object' && item !== null && !Array.isArray(item) && !isValueTag(item);
  return isMap ? (item as Item) : { value: item };
}

/** Texts are always quoted, so that a text of digits is told from a number. */
function addCell(file: TextBytes, value: LosslessValue | undefined): void {
  if (typeof value === 'string') {
    if (!file.addPlain(value, 1)) file.add(`"${withDoubledQuotes(value)}"`);
  } else if (value === null || typeof value !== 'object') {
    if (value !== undefined) file.addPlain(String(value));
  } else if (isNumberTag(value)) {
    file.add(value.$number);
  } else {
    file.addSign(Sign.QUOTE);
    addJson(file, value);
    file.addSign(Sign.QUOTE);
  }
}

function withDoubledQuotes(text: string): string {
  return text.includes('"') ? text.replace(QUOTES, '""') : text;
}

/** JSON text with every quote doubled. To double them in a ready JSON text would take several times as long. */
function addJson(file: TextBytes, value: LosslessValue): void {
  if (typeof value === 'string') {
    addJsonText(file, value);
  } else if (value === null || typeof value !== 'object') {
    file.addPlain(String(value));
  } else if (Array.isArray(value)) {
    file.addSign(Sign.OPENING_BRACKET);
    for (let index = 0; index < value.length; index++) {
      if (index > 0) file.addSign(Sign.COMMA);
      addJson(file, value[index]!);
    }
    file.addSign(Sign.CLOSING_BRACKET);
  } else {
    file.addSign(Sign.OPENING_BRACE);
    let isFirst = true;
    for (const name in value) {
      if (!isFirst) file.addSign(Sign.COMMA);
      isFirst = false;
      addJsonText(file, name);
      file.addSign(Sign.COLON);
      addJson(file, (value as Item)[name]!);
    }
    file.addSign(Sign.CLOSING_BRACE);
  }
}

function addJsonText(file: TextBytes, text: string): void {
  if (file.addPlain(text, 2)) return;
  file.add(PLAIN_TEXT.test(text) ? `""${text}""` : withDoubledQuotes(JSON.stringify(text)));
}
