import { type Item, isNumberTag, isPlainMap, type LosslessValue } from '../../../shared/values';
import { addJson, withDoubledQuotes } from './addJson';
import { Sign, type TextBytes } from './TextBytes';

/** The lines of one CSV file: a header of all columns, and a row for each item. */
export class CsvLines {
  readonly #columns = new Set<string>();

  get columnCount(): number {
    return this.#columns.size;
  }

  addColumnsOf(row: Item): void {
    for (const name in row) if (!this.#columns.has(name)) this.#columns.add(name);
  }

  header(): string {
    const names = Array.from(this.#columns, name => (/[",\r\n]/.test(name) ? `"${withDoubledQuotes(name)}"` : name));
    return `${names.join(',')}\n`;
  }

  addRow(file: TextBytes, row: Item): void {
    let isFirst = true;
    for (const name of this.#columns) {
      if (!isFirst) file.addSign(Sign.COMMA);
      isFirst = false;
      if (Object.hasOwn(row, name)) addCell(file, row[name]);
    }
    file.addSign(Sign.LINE_FEED);
  }
}

/** An item as one row; what is no map stands in the column "value". */
export function toRow(item: LosslessValue): Item {
  return isPlainMap(item) ? item : { value: item };
}

/** Texts are always quoted, so that a text of digits is told from a number. */
function addCell(file: TextBytes, value: LosslessValue | undefined): void {
  if (typeof value === 'string') {
    if (!file.addPlain(value, 1)) file.add(`"${withDoubledQuotes(value)}"`);
  } else if (typeof value === 'number') {
    file.addNumber(value);
  } else if (value === null || typeof value !== 'object') {
    if (value !== undefined) file.addPlain(String(value));
  } else if (isNumberTag(value)) {
    file.add(value.$number);
  } else {
    file.addSign(Sign.QUOTE);
    addJson(file, value, 2);
    file.addSign(Sign.QUOTE);
  }
}
