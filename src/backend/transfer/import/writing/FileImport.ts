/*
 * Runs one import from the first row to the last report. Rows are read in order and gathered into
 * batches, and a batch starts once there is room for it and no running batch shares a key with it.
 * All batches write through one BatchImporter into the same report and log, from which the
 * progress states are made. A failure that would hit every further row is kept and stops the
 * reading, while batches already under way are waited for. The log is closed at the end, so an
 * instance serves a single run.
 */
import { stat } from 'node:fs/promises';
import { setTimeout as sleepFor } from 'node:timers/promises';
import type { ImportRequest, ImportState } from '../../../../shared/protocol/transfer';
import { failureKindOf } from '../../../../shared/text/failureKind';
import type { DynamoTable } from '../../../connections/table/DynamoTable';
import { reportMissingTable } from '../../../tables/requests/reportMissingTable';
import { ImportCancelledError, type RetryOptions } from '../../../tables/retry';
import type { AnalyzedFile } from '../AnalyzedFiles';
import { failureText } from '../failureText';
import { readRows } from '../reading/readRows';
import type { ImportConversion } from '../rows/convertImportRow';
import type { TableKey } from '../rows/importKeys';
import { BatchImporter } from './BatchImporter';
import { Connection } from './Connection';
import { batchesInFlight, clampImportConcurrency, singleWritesInFlight } from './concurrency';
import { ImportLog } from './ImportLog';
import { ImportReport } from './ImportReport';
import { importConversion } from './importConversion';
import { RowBatch } from './RowBatch';
import { RunningBatches } from './RunningBatches';

/** How often the log says how far the import is, for whoever reads it after the program was cut off. */
const LOG_INTERVAL_MS = 10_000;

export interface FileImportOptions {
  retry?: RetryOptions | undefined;
  /** The least time between two reports. */
  progressIntervalMs?: number | undefined;
  /** How long the import waits for a connection that is lost. */
  patienceMs?: number | undefined;
}

interface ImportTask {
  table: DynamoTable;
  tableKey: TableKey;
  file: AnalyzedFile;
  request: ImportRequest;
  signal: AbortSignal;
}

/** Writes the rows of an analysed file into a table. */
export class FileImport {
  readonly #log = new ImportLog();
  readonly #report: ImportReport;
  readonly #importer: BatchImporter;
  readonly #conversion: ImportConversion;
  readonly #running: RunningBatches;
  /** Why every further row would fail as well. */
  #obstacle: unknown;
  /**
   * Zero makes the next report due at once.
   */
  #lastProgress = 0;
  #lastLog = Date.now();

  constructor(
    private readonly task: ImportTask,
    private readonly onProgress: (state: ImportState) => void,
    private readonly options: FileImportOptions,
  ) {
    const { table, tableKey, file, request, signal } = task;
    this.#report = new ImportReport(request, file, this.#log);
    this.#conversion = importConversion(request, file, tableKey);
    this.#running = new RunningBatches(batchesInFlight(request.concurrency));
    this.#importer = new BatchImporter(table, {
      keyNames: tableKey.names,
      strategy: request.mergingStrategy,
      maxRequests: singleWritesInFlight(request.concurrency),
      report: this.#report,
      log: this.#log,
      retry: {
        // A cancel rejects the timer early; the catch turns that into a normal end of the pause,
        // and isCancelled then tells of the cancel.
        sleep: milliseconds => sleepFor(milliseconds, undefined, { signal }).catch(() => {}),
        ...options.retry,
        // Stands after the spread, so that options.retry may replace the sleep but not the check
        // for a cancel.
        isCancelled: () => signal.aborted,
      },
      connection: new Connection(problem => this.#noteConnection(problem), options.patienceMs),
      onFailure: failure => this.#noteObstacle(failure),
    });
  }

  /** Gives the last report. Never fails. */
  async run(): Promise<ImportState> {
    const { table, file, request, signal } = this.task;
    const { tablePath, handleId, mergingStrategy } = request;
    const concurrency = clampImportConcurrency(request.concurrency);
    this.#log.info('Starting import', { tablePath, handleId, concurrency, mergingStrategy, rows: file.totalRows });
    this.#sendProgress();
    try {
      await this.#readFile();
    } catch (failure) {
      // After a cancel, a failure of the reading is taken as its consequence and not reported as
      // an error.
      if (!signal.aborted) this.#fail(failure);
    }
    // Batches that have started may still change the counts or meet an obstacle, so both are read
    // only after this wait.
    await this.#running.waitForAll();
    await reportMissingTable(this.#obstacle, table, tablePath);
    return this.#finish();
  }

  async #readFile(): Promise<void> {
    const { table, tableKey, file, signal } = this.task;
    await table.refreshCredentials(true);
    const current = await stat(file.filePath).catch(() => undefined);
    // When stat fails, current is undefined and its size differs from the analysed one, so a
    // deleted file is refused like a changed one. The total of rows and the conversion come from
    // the analysis and would not fit other contents.
    if (current?.size !== file.size || current.mtimeMs !== file.mtimeMs) {
      throw new Error('The import file changed after analysis. Choose the file again.');
    }
    let batch = new RowBatch(1, tableKey, this.#conversion);
    for await (const { rows } of readRows(file, signal)) {
      for (const row of rows) {
        this.#report.seenCount += 1;
        batch.add(row);
        if (!batch.isFull) continue;
        await this.#start(batch);
        // Rows that could not be converted count in lastRow too, which keeps the numbers in step
        // with the file: after rows 1 to 25 the next batch begins at 26.
        batch = new RowBatch(batch.lastRow + 1, tableKey, this.#conversion);
      }
    }
    // With 60 rows this starts the last 10; with 50 the batch is empty and there is nothing left
    // to start.
    if (!batch.isEmpty) await this.#start(batch);
  }

  async #start(batch: RowBatch): Promise<void> {
    // Holds back the reading as well, since no further row is taken until this batch has its
    // place.
    await this.#running.waitFor(batch);
    // A cancel or an obstacle may have come up during the wait, so both are checked after it. The
    // batch is then not started, and its rows count among those left over.
    if (this.task.signal.aborted) throw new ImportCancelledError();
    if (this.#obstacle) throw this.#obstacle;
    this.#running.start(batch, () => this.#import(batch));
  }

  async #import(batch: RowBatch): Promise<void> {
    try {
      // A failure must not leave this method, because RunningBatches gives back the place and the
      // keys of a batch only when its work resolves. Later batches still run after such a failure.
      await this.#importer.import(batch);
    } catch (failure) {
      this.#report.error = failureText(failure, 'Unexpected import batch failure.');
      this.#log.error(`Unexpected import batch failure in rows ${batch.firstRow}-${batch.lastRow}`, failure);
    }
    this.#sendProgress();
  }

  #noteObstacle(failure: unknown): void {
    const kind = failureKindOf(failure);
    // Access may be denied to some items only.
    const isDenied = kind === 'denied' && this.#report.writtenCount === 0;
    // The first obstacle is kept, and #start throws it when the next batch is due.
    if (kind === 'signed-out' || kind === 'missing' || kind === 'unreachable' || isDenied) this.#obstacle ??= failure;
  }

  #noteConnection(problem: string | undefined): void {
    this.#report.hindrance = problem;
    this.#log.info(problem ?? 'The connection is back');
    // Lifts the limit for this one report, because no batch may end for a while when answers stop
    // coming.
    this.#lastProgress = 0;
    this.#sendProgress();
  }

  #fail(failure: unknown): void {
    this.#report.error = failureText(failure, 'Failed while reading the import file.');
    this.#log.error('Import stream failed', this.#report.error, `after row ${this.#report.seenCount}`);
  }

  #finish(): ImportState {
    const report = this.#report;
    // A cancel that comes after every row is settled, say 100 processed of 100, changes nothing,
    // and the import counts as complete.
    const cancelled = this.task.signal.aborted && report.openCount + report.unansweredCount > 0;
    this.#log.addRest(this.#running.lastRow + 1, this.task.file.totalRows);
    // Has to come before state(), because it turns open rows into failed ones. After a cancel they
    // stay open, and state() gives them as cancelled.
    if (!cancelled) report.addInterruption();
    const state = report.state({ cancelled });
    const { importedCount, failedCount, skippedCount, unansweredCount, cancelledCount, error } = state;
    const counts = { importedCount, failedCount, skippedCount, unansweredCount, cancelledCount };
    this.#log.info('Import finished', { ...counts, cancelled, error });
    this.#log.close();
    return state;
  }

  #sendProgress(): void {
    const now = Date.now();
    // Reports that come too early are dropped, not put off; the last state does not depend on
    // them, as run() returns it.
    if (now - this.#lastProgress < (this.options.progressIntervalMs ?? 200)) return;
    this.#lastProgress = now;
    this.onProgress(this.#report.state());
    if (now - this.#lastLog < LOG_INTERVAL_MS) return;
    this.#lastLog = now;
    const { writtenCount, skippedCount, failedCount } = this.#report;
    // Batches may end out of order: while rows 26-50 are being written and 51-75 are done, this
    // says 25. A batch that reports its own end still counts as running here.
    this.#log.info(`All rows up to ${this.#running.settledRow} are done`, { writtenCount, skippedCount, failedCount });
  }
}
