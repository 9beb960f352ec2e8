/*
 * Serves requests to have DynamoDB export a table into S3. The listener returns at once; progress
 * and the final outcome follow as `EXPORT_S3_RESULT` messages. `S3Export` does the work, with the
 * retry and timing options handed through, and the signal of the request ends its watching but not
 * the job in AWS.
 */
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { readMember } from '../../../shared/text/causes';
import { exportErrorText } from '../../tables/exportFile';
import { serveTable, type TableFinder } from '../../tables/requests/serveTable';
import type { ExportServices } from './handleExportRequest';
import { echoExport, refuseRepeated } from './requestIds';
import { S3Export, type S3ExportTiming } from './S3Export';
import { checkS3ExportDestination } from './s3Destination';

/** Has DynamoDB export a table into S3, and follows that. Comes back once it has begun: it may take hours. */
export function handleS3ExportRequest(
  send: SendFunction,
  store: TableFinder,
  { running, ...options }: ExportServices & Partial<S3ExportTiming>,
): Listener<'EXPORT_S3_REQUEST'> {
  const serve = serveTable('EXPORT_S3_REQUEST', store, {
    accepts: { requestId: 'text?', s3Path: 'text?', s3BucketOwner: 'text?', exportFormat: 'any' },
    echo: echoExport,
    invalid: 'Table path is required',
    notLoaded: tablePath => `Table not found for ${tablePath}`,
    running: refuseRepeated(running, 'An S3 export with this request ID is already running'),
    run: (table, request, signal) => {
      // Comes before the export is created, so a refused destination costs no call to AWS.
      const destination = checkS3ExportDestination(request);
      const report = (progress: object) =>
        send('EXPORT_S3_RESULT', { requestId: request.requestId, ...progress } as never);
      return new S3Export(table, signal, options).run(destination, report);
    },
    fail: (failure, _request, cancelled) => {
      // Present only on failures after the start. Without point-in-time recovery, for example,
      // there is no ARN and `background` is false.
      const exportArn = readMember(failure, 'exportArn') as string | undefined;
      // A cancelled watch fails with the error of the abort, which would not tell the user that
      // the job goes on.
      const error = cancelled
        ? 'Stopped monitoring this export. Any AWS export job already started continues in the background.'
        : exportErrorText(failure);
      return { error, exportArn, background: exportArn !== undefined, cancelled, finish: true as const };
    },
  });
  return (event, request) => {
    void serve(event, request).then(result => send('EXPORT_S3_RESULT', result));
  };
}
