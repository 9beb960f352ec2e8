/*
 * Runs S3 exports against a fake AWS server and compares the progress reports that the handler
 * sends, then checks the destination parser by itself. Each export gets its own table, while the
 * server with its scripted answers and its list of calls is shared by all tests. A scripted answer
 * takes the place of the server's own, which lets a test lose an answer, fail an export or keep it
 * running. Time is simulated, so that hours of polling take no real time.
 */
import { expect, test } from 'vitest';
import { awsForTests, createAwsTable } from '../../../../test/support/awsTable';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import type { S3ExportProgress, S3ExportRequest } from '../../../shared/protocol/transfer';
import { cancelOn, RunningRequests } from '../../tables/requests/RunningRequests';
import { handleS3ExportRequest } from './handleS3ExportRequest';
import { checkS3ExportDestination } from './s3Destination';

const event = {} as MessageEvent;
const server = awsForTests();

/** Exports with a clock that only the pauses move, and gives them with everything that was reported. */
async function exportTable(tableName: string, { canRecover = true, running = new RunningRequests() } = {}) {
  // Recovery is set either way, so that a test does not depend on what a new table starts with.
  const { table, tablePath, store } = await createAwsTable(tableName);
  const PointInTimeRecoverySpecification = { PointInTimeRecoveryEnabled: canRecover };
  await table.sdk.updateContinuousBackups({ TableName: tableName, PointInTimeRecoverySpecification });
  const pauses: number[] = [];
  const reports = await new Promise<S3ExportProgress[]>(resolve => {
    const received: S3ExportProgress[] = [];
    const send = (_channel: string, report?: unknown) => {
      received.push(report as S3ExportProgress);
      // The listener returns before the export has ended, so the report marked as finished is what
      // settles the promise. An export that never sent one would hang the test.
      if (received.at(-1)?.finish) resolve(received);
    };
    // As the sum of the pauses so far: after 2000 and 3000 the clock stands at 5000.
    const now = () => pauses.reduce((sum, pause) => sum + pause, 0);
    const sleep = async (milliseconds: number, _value: undefined, { signal }: { signal: AbortSignal }) => {
      // Noted before the abort check, so a pause that is cut short by a cancellation is in the
      // list as well.
      pauses.push(milliseconds);
      signal.throwIfAborted();
    };
    // Retries of single calls get a sleep of their own that notes nothing. Otherwise their waits
    // would mix with the pauses between polls and move the clock.
    const handle = handleS3ExportRequest(send, store, { running, now, sleep, retry: { sleep: async () => {} } });
    handle(event, { requestId: 'r', tablePath, s3Path: 's3://my-bucket/a/b', s3BucketOwner: '123456789012' });
  });
  return { reports, pauses };
}

test('an export is followed to its end, and a lost answer does not start a second one', async () => {
  // The request takes effect and only its answer is lost, so the handler has to send it again
  // without knowing that an export has begun.
  server.aws.script('ExportTableToPointInTime', { times: 1, cut: 'after' });
  server.aws.script('DescribeExport', { times: 1, reply: { ExportDescription: { ExportStatus: 'IN_PROGRESS' } } });
  const { reports, pauses } = await exportTable('followed');
  const exportArn = expect.stringContaining('table/followed/export/');
  const common = { requestId: 'r', exportArn };
  // The first report comes from the start itself, before any poll. The second poll is no longer
  // scripted and gets the server's own answer, which is COMPLETED.
  expect(reports).toEqual([
    { ...common, exportStatus: 'IN_PROGRESS', pollCount: 0, finish: false },
    { ...common, exportStatus: 'IN_PROGRESS', pollCount: 1, finish: false },
    { ...common, exportStatus: 'COMPLETED', pollCount: 2, bucket: 'my-bucket', path: 'a/b', finish: true },
  ]);
  // One pause before each of the two polls, the second longer than the first.
  expect(pauses).toEqual([2000, 3000]);
  const tokens = server.aws.callsOf('ExportTableToPointInTime').map(({ input }) => input.ClientToken);
  expect(tokens.length).toBe(2);
  // Both calls carry the same token, by which AWS recognises the second as a repetition of the
  // first.
  expect(new Set(tokens).size).toBe(1);
});

test('an export needs point-in-time recovery, which it does not switch on', async () => {
  // Counted beforehand, because the server also remembers the calls of earlier tests.
  const calls = server.aws.callsOf('ExportTableToPointInTime').length;
  const { reports } = await exportTable('no-recovery', { canRecover: false });
  const error = expect.stringMatching(/^Point-in-time recovery \(PITR\) must be enabled.*did not change the table\.$/);
  // Nothing was started, so nothing goes on in the background and no export ARN is reported.
  expect(reports).toEqual([{ requestId: 'r', error, background: false, cancelled: false, finish: true }]);
  expect(server.aws.callsOf('ExportTableToPointInTime').length).toBe(calls);
});

test('what ends without a file says why', async () => {
  const failed = { ExportStatus: 'FAILED', FailureMessage: 'The bucket is not yours' };
  server.aws.script('DescribeExport', { times: 1, reply: { ExportDescription: failed } });
  // The message of the failed export reaches the user as it is, not a general text.
  const ended = (await exportTable('refused')).reports.at(-1);
  expect(ended).toMatchObject({ error: 'The bucket is not yours', exportStatus: 'FAILED', finish: true });

  // No count limits this answer, so the export stays in progress until the simulated two hours are
  // over.
  server.aws.script('DescribeExport', { reply: { ExportDescription: { ExportStatus: 'IN_PROGRESS' } } });
  const { reports, pauses } = await exportTable('endless');
  const error = expect.stringContaining('stopped monitoring after 2 hours');
  expect(reports.at(-1)).toMatchObject({ error, background: true, cancelled: false, finish: true });
  // The pauses grow, but to no more than 30 seconds.
  expect(Math.max(...pauses)).toBe(30_000);
});

test('closing only ends the watching', async () => {
  const running = new RunningRequests();
  server.aws.script('DescribeExport', {
    reply: () => {
      // Cancels from within the answer to a poll, when the export has surely begun. The id has to
      // be the "r" that exportTable sends, and `running` the same object that the handler got.
      cancelOn('EXPORT_S3_CANCEL', running)(event, { requestId: 'r' });
      return { ExportDescription: { ExportStatus: 'IN_PROGRESS' } };
    },
  });
  const { reports } = await exportTable('left', { running });
  const error = 'Stopped monitoring this export. Any AWS export job already started continues in the background.';
  // Both flags are set: the user ended the watching, while AWS goes on with the job.
  expect(reports.at(-1)).toMatchObject({ error, background: true, cancelled: true, finish: true });
});

test.each<{ request: Partial<S3ExportRequest>; error?: string }>([
  { request: { s3Path: ' s3://my.bucket-1/a/b ' } },
  { request: { s3Path: 's3://bucket' } },
  { request: { s3Path: 's3:/bucket' }, error: 'S3 destination must use the form s3://bucket/optional-prefix' },
  { request: { s3Path: 's3://Bucket' }, error: 'S3 bucket name is invalid' },
  { request: { s3Path: 's3://my_bucket' }, error: 'S3 bucket name is invalid' },
  { request: { s3Path: 's3://a..b' }, error: 'S3 bucket name is invalid' },
  { request: { s3Path: 's3://10.0.0.1' }, error: 'S3 bucket name is invalid' },
  { request: { s3Path: 's3://bucket//a' }, error: 'S3 prefix is invalid' },
  { request: { s3Path: 's3://bucket/a/../b' }, error: 'S3 prefix is invalid' },
  { request: { s3Path: 's3://bucket/a?b' }, error: 'S3 prefix is invalid' },
  { request: { s3BucketOwner: '12345678901' }, error: 'S3 bucket owner must be a 12-digit AWS account ID' },
  { request: { exportFormat: 'CSV' as never }, error: 'Export format must be DynamoDB JSON or Amazon Ion' },
])('the destination $request is checked', ({ request, error }) => {
  const check = () => checkS3ExportDestination({ tablePath: '', s3Path: 's3://bucket', ...request });
  if (error) expect(check).toThrow(error);
  else expect(check).not.toThrow();
});
