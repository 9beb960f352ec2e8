import { join } from 'node:path';
import type { ImportFailure } from '../../../../shared/protocol/transfer';
import { dataDirectory } from '../../../connections/settings/dataDirectory';
import { createLogger } from '../../../logging/logger';
import { rowRanges } from './rowRanges';

const MAX_LOG_BYTES = 10 * 1024 ** 2;
/** So many rows may wait for others with the same reason. */
const MAX_WAITING_ROWS = 1_000;

/** What the log says of failures with this code, before their own words. */
const TITLES: { readonly [code: string]: string } = {
  InvalidItem: '',
  ReadBeforeWriteFailed: '',
  WriteRetriesExhausted: 'Batch write retries exhausted: ',
};

/**
 * The log of one import. It names every row that is not in the table afterwards. Rows that share a reason share a line,
 * or a million of them would not fit.
 */
export class ImportLog {
  readonly #log = createLogger({
    directory: join(dataDirectory(), 'logs'),
    fileName: `import_${Date.now()}.log`,
    maxSize: MAX_LOG_BYTES,
  });
  /** Row numbers by reason. */
  readonly #waiting = new Map<string, number[]>();
  #waitingCount = 0;

  get filePath(): string {
    return this.#log.filePath;
  }

  info(...values: unknown[]): void {
    this.#writeRows();
    this.#log.info(...values);
  }

  error(...values: unknown[]): void {
    this.#writeRows();
    this.#log.error(...values);
  }

  addRows(rows: readonly number[], reason: string): void {
    if (rows.length === 0) return;
    const alike = this.#waiting.get(reason);
    if (alike) alike.push(...rows);
    else this.#waiting.set(reason, [...rows]);
    this.#waitingCount += rows.length;
    if (this.#waitingCount >= MAX_WAITING_ROWS) this.#writeRows();
  }

  addFailures(failures: readonly ImportFailure[]): void {
    for (const reason of new Set(failures.map(reasonOf))) {
      const alike = failures.filter(failure => reasonOf(failure) === reason);
      const rows = alike.flatMap(({ row }) => row ?? []);
      const key = alike.length === 1 ? alike[0]?.key : undefined;
      this.addRows(rows, key ? `${reason} Key: ${JSON.stringify(key)}` : reason);
    }
  }

  /** Names the rows at the end of the file that nobody came to, if there are any. */
  addRest(first: number, last: number): void {
    if (first <= last) this.error(`Rows ${first}-${last}: not attempted, because the import ended before them`);
  }

  close(): void {
    this.#writeRows();
    this.#log.close();
  }

  #writeRows(): void {
    for (const [reason, rows] of this.#waiting) {
      this.#log.warn(`${rows.length === 1 ? 'Row' : 'Rows'} ${rowRanges(rows)}: ${reason}`);
    }
    this.#waiting.clear();
    this.#waitingCount = 0;
  }
}

function reasonOf({ code, message }: ImportFailure): string {
  return `${TITLES[code] ?? 'Item rejected: '}${message} [${code}]`;
}
