import type { ImportFailure } from '../../../../shared/protocol/transfer';
import { convertImportRow, type ImportConversion } from '../rows/convertImportRow';
import { checkKeyAttributes, importItemKey, summarizeKey, type TableKey } from '../rows/importKeys';
import type { ImportEntry } from './ImportEntry';

/** As many as DynamoDB takes in one request. */
export const BATCH_SIZE = 25;

/** Some rows in a line, as the items that they stand for. */
export class RowBatch {
  /** By their keys: DynamoDB refuses a request that names a key twice. */
  readonly #entries = new Map<string, ImportEntry>();
  readonly failures: ImportFailure[] = [];
  /** Rows whose key a later row of the batch has too. */
  readonly replaced: { row: number; by: number; key: ImportFailure['key'] }[] = [];
  #size = 0;

  constructor(
    readonly firstRow: number,
    private readonly tableKey: TableKey,
    private readonly conversion: ImportConversion,
  ) {}

  get isFull(): boolean {
    return this.#size === BATCH_SIZE;
  }

  get isEmpty(): boolean {
    return this.#size === 0;
  }

  get lastRow(): number {
    return this.firstRow + this.#size - 1;
  }

  get keys(): string[] {
    return [...this.#entries.keys()];
  }

  get entries(): ImportEntry[] {
    return [...this.#entries.values()];
  }

  add(source: unknown): void {
    const row = this.firstRow + this.#size;
    this.#size += 1;
    const { names } = this.tableKey;
    try {
      const item = convertImportRow(source, this.conversion);
      checkKeyAttributes(item, this.tableKey);
      const key = importItemKey(item, names);
      const earlier = this.#entries.get(key);
      if (earlier) this.replaced.push({ row: earlier.row, by: row, key: summarizeKey(item, names) });
      this.#entries.set(key, { row, item, key });
    } catch (failure) {
      const message = (failure as Error).message || 'The row is not a valid DynamoDB item.';
      this.failures.push({ row, code: 'InvalidItem', message, key: summarizeKey(source, names) });
    }
  }
}
