import type { ImportFailure, ImportRequest, ImportState } from '../../../../shared/protocol/transfer';
import { formatCount } from '../../../../shared/text/countOf';
import { LOST_ANSWER } from '../../../../shared/text/lostAnswer';
import type { AnalyzedFile } from '../AnalyzedFiles';
import { MAX_LISTED_FAILURES } from '../FileAnalysis';
import { shorten } from '../failureText';
import type { ImportLog } from './ImportLog';
import type { RowBatch } from './RowBatch';

const MAX_MESSAGE_LENGTH = 300;

/** What has become of the rows so far. */
export class ImportReport {
  seenCount = 0;
  writtenCount = 0;
  /** Of those written, the ones that were merged with an item of the table. */
  mergedCount = 0;
  skippedCount = 0;
  failedCount = 0;
  /** Rows that were sent, and are in the table or not. */
  unansweredCount = 0;
  error: string | undefined;
  /** What keeps the import from going on at present. */
  hindrance: string | undefined;
  readonly #failures: ImportFailure[] = [];
  /** Named where failures leave room. */
  readonly #replaced: ImportFailure[] = [];
  #replacedCount = 0;
  #omittedCount = 0;

  constructor(
    private readonly request: ImportRequest,
    private readonly file: AnalyzedFile,
    private readonly log: ImportLog,
  ) {}

  /** Rows of which it is known what became of them. */
  get processedCount(): number {
    return this.writtenCount + this.skippedCount + this.failedCount;
  }

  get openCount(): number {
    return Math.max(0, this.file.totalRows - this.processedCount - this.unansweredCount);
  }

  addFailures(failures: readonly ImportFailure[]): void {
    this.failedCount += failures.length;
    for (const failure of failures) this.#list(failure);
    this.log.addFailures(failures);
  }

  /** Takes rows that a later one of the same key has replaced. */
  addReplaced(replaced: RowBatch['replaced']): void {
    this.skippedCount += replaced.length;
    for (const { row, by, key } of replaced) {
      const message = `Duplicate key in import batch; keeping the later row ${by}.`;
      this.#replacedCount += 1;
      if (this.#replaced.length < MAX_LISTED_FAILURES) this.#replaced.push({ row, code: 'DuplicateKey', message, key });
      this.log.addRows([row], `${message} Key: ${JSON.stringify(key)}`);
    }
  }

  addUnanswered(rows: readonly number[]): void {
    this.unansweredCount += rows.length;
    this.log.addRows(rows, `sent without an answer. ${LOST_ANSWER}`);
  }

  /** Counts the rows that nobody came to as failed. */
  addInterruption(): void {
    const count = this.openCount;
    if (count === 0) return;
    const rows = count === 1 ? '1 row was' : `${formatCount(count)} rows were`;
    const message = `${rows} not processed because the import stopped early.`;
    this.failedCount += count;
    this.#list({ code: 'ImportInterrupted', message }, count);
    this.log.error(message);
  }

  state(end?: { cancelled: boolean }): ImportState {
    const { tablePath, handleId, mergingStrategy } = this.request;
    const { seenCount, writtenCount, mergedCount, skippedCount, failedCount, unansweredCount, processedCount } = this;
    const { totalRows, compatibleRows } = this.file;
    const replaced = this.#replaced.slice(0, MAX_LISTED_FAILURES - this.#failures.length);
    return {
      handleId,
      tablePath,
      toImport: totalRows,
      compatibleRows,
      seenCount,
      processedCount,
      importedCount: writtenCount,
      writtenCount,
      overwrittenCount: mergingStrategy === 'Overwrite Conflicts' ? writtenCount : 0,
      mergedCount,
      skippedCount,
      failedCount,
      unansweredCount,
      cancelledCount: end?.cancelled ? this.openCount : 0,
      isFinished: end !== undefined,
      cancelled: end?.cancelled ?? false,
      error: this.error ?? (end ? undefined : this.hindrance),
      failures: [...this.#failures, ...replaced],
      omittedFailureCount: this.#omittedCount + this.#replacedCount - replaced.length,
      logFile: this.log.filePath,
    };
  }

  #list(failure: ImportFailure, rowCount = 1): void {
    if (this.#failures.length >= MAX_LISTED_FAILURES) this.#omittedCount += rowCount;
    else this.#failures.push({ ...failure, message: shorten(failure.message, MAX_MESSAGE_LENGTH) });
  }
}
