/*
 * Starts an export of a table into S3 and polls DynamoDB until the job ends, the signal aborts or
 * two hours have passed. `run` first has `#start` check the table and request the export, then
 * hands the description to `#watch`, which reports progress between polls. A job that DynamoDB
 * ends as failed is returned as an outcome, while trouble in starting or watching is thrown. All
 * calls to AWS go through `#persist`, which repeats them.
 */
import { randomUUID } from 'node:crypto';
import { setTimeout as sleepFor } from 'node:timers/promises';
import type { ExportDescription } from '@aws-sdk/client-dynamodb';
import type { S3ExportCompleted, S3ExportFailure, S3ExportRunning } from '../../../shared/protocol/transfer';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { logger } from '../../logging/logger';
import { type RetryOptions, retryWithBackoff } from '../../tables/retry';
import { exportRetries } from './exportRetries';
import type { S3Destination } from './s3Destination';

/**
 * Waits grow by half from here: 2000, 3000, 4500, 6750, 10125, 15187, 22780, and then 30000 ms,
 * where 34170 would exceed the limit.
 */
const FIRST_WAIT_MS = 2_000;
const LONGEST_WAIT_MS = 30_000;
const LONGEST_WATCH_MS = 2 * 60 * 60 * 1000;

export interface S3ExportTiming {
  retry: RetryOptions;
  /** In milliseconds. */
  now: () => number;
  /**
   * Has the shape of the promise-based `setTimeout`, which is the default, and must reject when
   * the signal aborts, or a cancelled watch would sleep on to its next poll.
   */
  sleep: (milliseconds: number, value: undefined, options: { signal: AbortSignal }) => Promise<unknown>;
}

type Outcome = S3ExportCompleted | S3ExportFailure;

/** An export that DynamoDB runs by itself. The signal only ends the watching. */
export class S3Export {
  constructor(
    private readonly table: DynamoTable,
    private readonly signal: AbortSignal,
    private readonly timing: Partial<S3ExportTiming>,
  ) {}

  /** Starts the export and gives how it ended. A failure carries the `exportArn` when DynamoDB goes on without us. */
  async run(destination: S3Destination, report: (progress: S3ExportRunning) => void): Promise<Outcome> {
    const started = await this.#start(destination);
    const { ExportArn: exportArn } = started;
    if (!exportArn) throw new Error('DynamoDB did not return an export ARN');
    logger.info('DynamoDB export started', exportArn);
    try {
      return await this.#watch({ ...started, exportArn }, destination, report);
    } catch (failure) {
      // Adding to the same object keeps the error's class, message and stack. Failures of `#start`
      // come from outside this block and carry no ARN.
      throw Object.assign(failure as Error, { exportArn });
    }
  }

  async #start(destination: S3Destination): Promise<ExportDescription> {
    const { sdk, tableName: TableName } = this.table;
    // Neither answer depends on the other, so both are asked for at once. Both are needed before
    // the export: one for the ARN, the other for the state of point-in-time recovery.
    const [{ Table }, { ContinuousBackupsDescription: backups }] = await Promise.all([
      this.#persist(() => sdk.describeTable({ TableName })),
      this.#persist(() => sdk.describeContinuousBackups({ TableName })),
    ]);
    if (backups?.PointInTimeRecoveryDescription?.PointInTimeRecoveryStatus !== 'ENABLED') {
      throw new Error(
        'Point-in-time recovery (PITR) must be enabled for this table before starting an S3 export. Sorvanta did not change the table.',
      );
    }
    if (!Table?.TableArn) throw new Error('DynamoDB did not return a table ARN');
    // Drawn anew, it would make a repeated call start a second export, which costs as much as the first.
    const request = { ...destination, TableArn: Table.TableArn, ClientToken: randomUUID() };
    // The request is built outside the closure, so repeated attempts send the same token.
    const { ExportDescription = {} } = await this.#persist(() => sdk.exportTableToPointInTime(request));
    return ExportDescription;
  }

  async #watch(
    { exportArn, ...started }: ExportDescription & { exportArn: string },
    destination: S3Destination,
    report: (progress: S3ExportRunning) => void,
  ): Promise<Outcome> {
    const { now = Date.now, sleep = sleepFor } = this.timing;
    const beginning = now();
    // Stands in when the answer to the start names no status. Later answers get no such default:
    // one without a description becomes an empty object and ends the watch with an error.
    let description: ExportDescription = { ExportStatus: 'IN_PROGRESS', ...started };
    let wait = FIRST_WAIT_MS;
    // Counts finished polls, so an export that has already ended in the answer to its start gives
    // 0.
    for (let pollCount = 0; ; pollCount++) {
      const { ExportStatus: exportStatus, FailureMessage } = description;
      if (!exportStatus) throw new Error('DynamoDB did not return an export status');
      if (exportStatus === 'COMPLETED') {
        const { S3Bucket: bucket, S3Prefix: path = '' } = destination;
        return { exportArn, exportStatus, bucket, path, pollCount, finish: true };
      }
      if (exportStatus !== 'IN_PROGRESS') {
        const error = FailureMessage || `DynamoDB export ended with status ${exportStatus}`;
        return { error, exportArn, exportStatus, pollCount, finish: true };
      }
      report({ exportArn, exportStatus, pollCount, finish: false });
      // Checked before the sleep and not during it, so the watch can run over the two hours by one
      // wait of up to 30 seconds plus the time of a poll.
      if (now() - beginning >= LONGEST_WATCH_MS) {
        throw new Error(
          'Export is still running, but Sorvanta stopped monitoring after 2 hours. The AWS job continues in the background and remains visible in Imports & Exports.',
        );
      }
      await sleep(wait, undefined, { signal: this.signal });
      wait = Math.min(LONGEST_WAIT_MS, Math.floor(wait * 1.5));
      // Read from the table again for each poll instead of being kept over a watch of hours.
      const { sdk } = this.table;
      const answer = await this.#persist(() => sdk.describeExport({ ExportArn: exportArn }));
      description = answer.ExportDescription ?? {};
    }
  }

  #persist<T>(request: () => Promise<T>): Promise<T> {
    return retryWithBackoff(request, exportRetries(this.signal, this.timing.retry));
  }
}
