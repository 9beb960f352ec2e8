/*
 * Builds the listener that answers each backup request with one BACKUPS_RESULT. What serveTable
 * needs is passed to it as four parts: the accepted members, what to echo, the work and the shape
 * of a failure. The work goes through runAction, which picks the function for the action and puts
 * the action into its answer.
 */
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { BackupsRequest, BackupsSuccess } from '../../../shared/protocol/tableTools';
import { controlPlaneError } from '../../../shared/text/controlPlaneError';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { toChangeError, toControlPlaneError } from '../toControlPlaneError';
import { createBackup, deleteBackup, listBackups, restoreBackup } from './backups';

/** Lists, creates, restores and deletes the on-demand backups of a table. */
export function handleBackupsRequest(
  send: SendFunction,
  store: TableFinder,
  { now = () => new Date() } = {},
): Listener<'BACKUPS_REQUEST'> {
  const serve = serveTable('BACKUPS_REQUEST', store, {
    accepts: { action: 'text', requestId: 'text?', backupName: 'text?', backupArn: 'text?', targetTableName: 'text?' },
    // Without an id from the page, the time in milliseconds serves as one.
    echo: ({ action, tablePath, requestId = String(now().getTime()) }) => ({ action, tablePath, requestId }),
    run: (table, request) => runAction(table, request, now()),
    // A failed list has changed nothing. The other actions may have taken effect although their
    // answer was lost, so their errors are made by a function of their own.
    fail: (failure, { action }) => ({
      error: (action === 'list' ? toControlPlaneError : toChangeError)(failure, 'BACKUPS_FAILED'),
    }),
  });
  return async (event, request) => send('BACKUPS_RESULT', await serve(event, request));
}

async function runAction(table: DynamoTable, request: BackupsRequest, now: Date): Promise<BackupsSuccess> {
  const { action } = request;
  switch (action) {
    case 'list':
      return { action, backups: await listBackups(table) };
    case 'create':
      return { action, ...(await createBackup(table, request.backupName)) };
    case 'restore': {
      // The target may be left out, but restoreBackup trims it and so needs a text.
      const { backupArn, targetTableName = '' } = request;
      return { action, restoredTableName: await restoreBackup(table, backupArn, targetTableName, now) };
    }
    case 'delete':
      return { action, backups: await deleteBackup(table, request.backupArn) };
    default:
      // The type rules this case out, yet the check of the request accepts any text as an action,
      // so "burn" ends up here.
      throw controlPlaneError('validation', `Unknown backups action "${action}".`, { code: 'UNKNOWN_ACTION' });
  }
}
