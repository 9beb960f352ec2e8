import type { ImportAnalysis, ImportFailure } from '../../../shared/protocol/transfer';
import type { Item } from '../../../shared/values';
import { isRecord } from '../../../shared/values/isRecord';
import { ColumnValues } from './ColumnValues';
import type { StoredTypes } from './findStoredTypes';
import type { FileHints } from './reading/RowParser';
import { isEmptyImportValue } from './rows/convertImportRow';
import { checkRowKeys, summarizeKey } from './rows/importKeys';

/** As many as a record lists; the others are only counted. */
export const MAX_LISTED_FAILURES = 20;

const MAX_PREVIEW_ROWS = 100;
/** A page in a browser takes messages of up to 16 MB. */
const MAX_PREVIEW_LENGTH = 4 * 1024 ** 2;

/** What is known of a file whose rows were read, or some of them. */
export class FileAnalysis {
  totalRows = 0;
  compatibleRows = 0;
  /** Known at the end of the file. */
  hints: FileHints = { jsonColumns: undefined, textColumnsWithJson: [], tellsTexts: false };
  /** The first compatible rows. */
  readonly preview: unknown[] = [];
  #hasEmptyValues = false;
  readonly #columns = new Map<string, ColumnValues>();
  #previewLength = 0;
  readonly #failures: ImportFailure[] = [];

  constructor(private readonly keyNames: readonly string[]) {}

  get columns(): string[] {
    return [...this.#columns.keys()];
  }

  /** The columns of which the table may know more than the file. */
  get doubtfulColumns(): string[] {
    return this.columns.filter(
      name => !this.hints.tellsTexts || this.#looksLikeJson(name) || this.#columns.get(name)!.areSets,
    );
  }

  addRow(row: unknown): void {
    this.totalRows += 1;
    if (isRecord(row)) this.#addColumns(row);
    const problem = checkRowKeys(row, this.keyNames);
    if (problem === undefined) {
      this.compatibleRows += 1;
      this.#addToPreview(row);
    } else if (this.#failures.length < MAX_LISTED_FAILURES) {
      const key = summarizeKey(row, this.keyNames);
      this.#failures.push({ row: this.totalRows, code: 'InvalidKey', message: problem, key });
    }
  }

  /** Where the table holds texts only, those of the file that look like JSON are texts as well. */
  keepTexts(storedTypes: StoredTypes): void {
    const jsonColumns = this.hints.jsonColumns?.filter(name => storedTypes.get(name) !== 'S');
    this.hints = { ...this.hints, jsonColumns };
  }

  /** Takes what the table is known to hold under the names of the columns. */
  report(storedTypes: StoredTypes = new Map()) {
    const { jsonColumns, textColumnsWithJson, tellsTexts } = this.hints;
    const columns = [...this.#columns].map(([name, values]) => {
      const certain = values.certainType(storedTypes.get(name), tellsTexts);
      const type = certain ?? values.inferType(jsonColumns && this.#looksLikeJson(name));
      return { name, type, isCertain: certain !== undefined, isEmpty: values.isEmpty };
    });
    const namesOf = (chosen: typeof columns) => chosen.map(({ name }) => name);
    return {
      totalRows: this.totalRows,
      compatibleRows: this.compatibleRows,
      columns: this.columns,
      emptyColumns: namesOf(columns.filter(({ isEmpty }) => isEmpty)),
      hasEmptyValues: this.#hasEmptyValues,
      columnTypes: Object.fromEntries(columns.map(({ name, type }) => [name, type])),
      certainColumns: namesOf(columns.filter(({ isCertain }) => isCertain)),
      jsonColumns,
      textColumnsWithJson,
      importableRecordsHead: this.preview as Item[],
      failures: this.#failures,
      omittedFailureCount: this.totalRows - this.compatibleRows - this.#failures.length,
    } satisfies Partial<ImportAnalysis>;
  }

  #looksLikeJson(name: string): boolean {
    return this.hints.jsonColumns?.includes(name) ?? false;
  }

  #addColumns(row: Record<string, unknown>): void {
    for (const name in row) {
      let values = this.#columns.get(name);
      if (!values) {
        values = new ColumnValues();
        this.#columns.set(name, values);
      }
      const value = row[name];
      if (isEmptyImportValue(value)) this.#hasEmptyValues = true;
      else values.add(value);
    }
  }

  #addToPreview(row: unknown): void {
    if (this.preview.length === MAX_PREVIEW_ROWS || this.#previewLength > MAX_PREVIEW_LENGTH) return;
    this.#previewLength += JSON.stringify(row).length;
    if (this.preview.length === 0 || this.#previewLength <= MAX_PREVIEW_LENGTH) this.preview.push(row);
  }
}
