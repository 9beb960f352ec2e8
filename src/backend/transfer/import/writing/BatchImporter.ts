/*
 * Writes the entries of one batch through a TableWriter and books what became of the rows in the
 * shared report and log. Rows that failed conversion or were replaced within the batch are booked
 * first, then the outcome of the writes is split into done, failed and cancelled entries. An entry
 * that the table may have taken without an answer counts as unanswered, whether it failed or was
 * cancelled.
 */
import type { MergingStrategy } from '../../../../shared/protocol/transfer';
import type { DynamoTable } from '../../../connections/table/DynamoTable';
import { toDataRequestError } from '../../../tables/dataRequestError';
import type { RetryOptions } from '../../../tables/retry';
import { summarizeKey } from '../rows/importKeys';
import type { Connection } from './Connection';
import type { ImportEntry } from './ImportEntry';
import type { ImportLog } from './ImportLog';
import type { ImportReport } from './ImportReport';
import type { RowBatch } from './RowBatch';
import { doneOf, type EntryFailure, isWorthRetrying } from './settleEntries';
import { TableWriter } from './TableWriter';

interface BatchOptions {
  keyNames: readonly string[];
  strategy: MergingStrategy;
  /** Of the requests that write one item. */
  maxRequests: number;
  report: ImportReport;
  log: ImportLog;
  retry: RetryOptions;
  connection: Connection;
  /** Told why entries failed. */
  onFailure(failure: unknown): void;
}

/** Brings the items of a batch into the table, and reports what became of every row. */
export class BatchImporter {
  readonly #writer: TableWriter;

  constructor(
    table: DynamoTable,
    private readonly options: BatchOptions,
  ) {
    const { log } = options;
    // This only logs. The same entries come back in the outcome of their single writes, and
    // counting them here would count them twice.
    const onRefused = (entries: readonly ImportEntry[], failure: unknown) => {
      const { code, message } = toDataRequestError(failure);
      log.addRows(rowsOf(entries), `Batch rejected; retrying its items individually. ${message} [${code}]`);
    };
    this.#writer = new TableWriter(table, { ...options, onRefused });
  }

  async import(batch: RowBatch): Promise<void> {
    const { report } = this.options;
    report.addFailures(batch.failures);
    report.addReplaced(batch.replaced);
    const { entries } = batch;
    if (entries.length > 0) await this.#write(entries);
  }

  async #write(entries: readonly ImportEntry[]): Promise<void> {
    const { report, log, strategy } = this.options;
    const outcome = await this.#writer.write(entries);
    const done = doneOf(entries, outcome);
    const written = done.filter(({ conflict }) => conflict !== 'skipped');
    const skipped = done.filter(({ conflict }) => conflict === 'skipped');
    // Merged entries count as written too: of 25 done entries with 3 skipped and 10 merged,
    // writtenCount grows by 22 and mergedCount by 10.
    report.writtenCount += written.length;
    report.mergedCount += written.filter(({ conflict }) => conflict === 'merged').length;
    report.skippedCount += skipped.length;
    const reason = strategy === 'Skip Conflicts' ? 'the table has an item with this key' : 'they would change nothing';
    log.addRows(rowsOf(skipped), `skipped, because ${reason}`);
    this.#addFailures(outcome.failed);
    this.#leave(outcome.cancelled);
  }

  #addFailures(failed: readonly EntryFailure[]): void {
    const { report, keyNames, onFailure } = this.options;
    report.addUnanswered(rowsOf(failed.map(({ entry }) => entry).filter(isInDoubt)));
    // A failed entry goes into one count only, because the report finds its open rows by
    // subtracting both failed and unanswered ones from the total.
    const refused = failed.filter(({ entry }) => !isInDoubt(entry));
    report.addFailures(
      refused.map(refusal => ({
        row: refusal.entry.row,
        ...describeFailure(refusal),
        key: summarizeKey(refusal.entry.item, keyNames),
      })),
    );
    // Must come after #write has raised writtenCount: FileImport takes a denial as an obstacle
    // only while that count is 0, so 24 written rows and 1 denied one let the import go on.
    for (const { failure } of failed) onFailure(failure);
  }

  #leave(entries: readonly ImportEntry[]): void {
    const { report, log } = this.options;
    report.addUnanswered(rowsOf(entries.filter(isInDoubt)));
    // These rows are logged but not counted, so they stay open and end up in the cancelledCount of
    // the last state.
    const untried = entries.filter(entry => !isInDoubt(entry));
    log.addRows(rowsOf(untried), 'not attempted, because the import was cancelled');
  }
}

function isInDoubt(entry: ImportEntry): boolean {
  return entry.isInDoubt === true;
}

function describeFailure({ failure, isUnread }: EntryFailure): { code: string; message: string } {
  const { message } = failure as Error;
  // Checked first, because here the read before the write failed, and the codes below speak of
  // writes.
  if (isUnread) return { code: 'ReadBeforeWriteFailed', message: message || 'Could not check for an existing item.' };
  const { code = 'WriteRejected' } = toDataRequestError(failure);
  return {
    code: isWorthRetrying(failure) ? 'WriteRetriesExhausted' : code,
    message: message || 'DynamoDB did not accept this item.',
  };
}

function rowsOf(entries: readonly ImportEntry[]): number[] {
  return entries.map(({ row }) => row);
}
