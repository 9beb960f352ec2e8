/*
 * Starts exports over the platform's channel and turns the results that come back into one state
 * for the dialog. A ref remembers the running export; results count only if they carry its request
 * id. Beginning sets the ref and the state before the request goes out, finishing clears the ref
 * and sets the end state, and cancelling clears it so that late results are ignored.
 */
import { useRef, useState } from 'react';
import type {
  ExportProgress,
  S3ExportCompleted,
  S3ExportProgress,
  S3ExportRunning,
} from '../../../shared/protocol/transfer';
import { platform } from '../../platform';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { newRequestId } from '../../utils/newRequestId';
import { useIpcListener } from '../../utils/useIpcListener';
import { paceText } from '../parts/paceText';
import type { S3Destination } from './S3DestinationFields';
import { s3ConsoleAddress } from './s3Destination';

/**
 * A union by status, so that a path exists only when done and an error only when failed.
 */
export type ExportState =
  | { status: 'idle' }
  | { status: 'done'; filePath?: string | undefined; itemCount?: number | undefined }
  | { status: 'failed'; error: string }
  | { status: 'running'; text: string; pace?: string | undefined; percent: number };

export interface TableExport {
  state: ExportState;
  exportToFile: (path: string) => void;
  exportToS3: (destination: S3Destination) => void;
  /** Stops an export to a file. DynamoDB goes on with one to S3. */
  cancel: () => void;
}

/**
 * What must be known between request and result, but is not shown.
 */
interface RunningExport {
  requestId: string;
  /**
   * Chosen at the start, so that cancel need not know which kind of export runs.
   */
  cancelChannel: 'EXPORT_CANCEL' | 'EXPORT_S3_CANCEL';
  startedAt: number;
  filePath?: string;
}

/** Exports a table, one export at a time, and follows that. The number of its items is an estimate. */
export function useTableExport(tablePath: string, itemsCount: number, describeS3Progress = s3StatusText): TableExport {
  const [state, setState] = useState<ExportState>({ status: 'idle' });
  // A ref, because the listeners and cancel need the current export at once, and a change to it
  // need not render.
  const running = useRef<RunningExport>(undefined);

  // Must come before sending: the id it returns goes into the request, and a result is only
  // accepted once the ref holds that id.
  function begin(work: Pick<RunningExport, 'cancelChannel' | 'filePath'>, text: string): string {
    const requestId = newRequestId('export');
    running.current = { ...work, requestId, startedAt: Date.now() };
    setState({ status: 'running', text, percent: 0 });
    return requestId;
  }
  function finish(error: string | undefined, success: string, itemCount?: number): void {
    // Read before the ref is cleared, or the finished state would have no path to show.
    const filePath = running.current?.filePath;
    running.current = undefined;
    setState(error === undefined ? { status: 'done', filePath, itemCount } : { status: 'failed', error });
    if (error === undefined) notifySuccess(success);
  }

  useIpcListener('EXPORT_RESULT', (result: ExportProgress) => {
    const { current } = running;
    // Drops results of other exports, and of this one after cancel or finish has cleared the ref.
    if (result.requestId !== current?.requestId) return;
    if (result.finish) return finish(result.error, 'Table Exported!', result.done);
    const { done = 0 } = result;
    // Builds on the state before, so that the bar never goes back: with an estimate of 1000, 250
    // records give 25 percent and a later 200 still show 25.
    setState(before => ({
      status: 'running',
      text: `Processed ${done.toLocaleString()} records (table count is approximate)`,
      pace: paceText({ done, total: itemsCount, elapsedMs: Date.now() - current.startedAt }),
      percent: Math.max(before.status === 'running' ? before.percent : 0, percentOf(done, itemsCount)),
    }));
  });

  useIpcListener('EXPORT_S3_RESULT', (result: S3ExportProgress) => {
    if (result.requestId !== running.current?.requestId) return;
    // There is no share to compute for S3, and 0 percent keeps the bar hidden.
    if (!result.finish) return setState({ status: 'running', text: describeS3Progress(result), percent: 0 });
    finish(result.error, 'Exported to S3! Opening in browser');
    // Only a successful export has a bucket to show. Opening it is not awaited, and its failure
    // leaves the export done.
    if (result.error === undefined) void openConsole(result);
  });

  return {
    state,
    exportToFile: path => {
      const requestId = begin({ cancelChannel: 'EXPORT_CANCEL', filePath: path }, 'Starting export...');
      platform.channelClient.send('EXPORT_REQUEST', { requestId, tablePath, path, estimatedTotal: itemsCount });
    },
    exportToS3: ({ path, bucketOwner, format }) => {
      const requestId = begin({ cancelChannel: 'EXPORT_S3_CANCEL' }, 'Validating table and S3 destination...');
      platform.channelClient.send('EXPORT_S3_REQUEST', {
        requestId,
        tablePath,
        s3Path: path,
        ...(bucketOwner && { s3BucketOwner: bucketOwner }),
        exportFormat: format,
      });
    },
    // Leaves the state as it is, since the dialog closes right after. Without a running export it
    // sends nothing.
    cancel: () => {
      const { current } = running;
      if (current) platform.channelClient.send(current.cancelChannel, { requestId: current.requestId });
      running.current = undefined;
    },
  };
}

async function openConsole({ bucket, path }: S3ExportCompleted): Promise<void> {
  try {
    await platform.shell.openExternal(s3ConsoleAddress(bucket, path));
  } catch (error) {
    notifyError(error, 'The S3 console could not be opened');
  }
}

/** Full only when the work is done, whatever the estimate was. */
function percentOf(done: number, total: number): number {
  // With an estimate of 1000, 999 records give 99 and 5000 give 99 instead of 500. An estimate of
  // 0 gives 0 rather than a division by zero.
  return total > 0 ? Math.min(99, Math.floor((done / total) * 100)) : 0;
}

/**
 * Before the first status check there is no status worth naming, so a count of 0 gets the general
 * text.
 */
function s3StatusText({ exportStatus, pollCount }: S3ExportRunning): string {
  return pollCount > 0
    ? `AWS export is ${exportStatus}. Status check #${pollCount}. Closing this dialog stops monitoring, but the AWS job continues.`
    : 'AWS export started. Closing this dialog stops monitoring, but the job continues and remains visible in Imports & Exports.';
}
