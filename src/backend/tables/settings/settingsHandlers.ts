import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { validationError } from '../../../shared/text/controlPlaneError';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { toControlPlaneError } from '../toControlPlaneError';
import { applyTableSettings } from './apply/applyTableSettings';
import { readConfirmations } from './apply/checkConfirmations';
import { requireUnchanged } from './apply/requireUnchanged';
import type { SettingsApplyOptions } from './apply/SettingsApplyOptions';
import { withCurrentIndexes } from './apply/withCurrentIndexes';
import { readTableSettings } from './read/readTableSettings';
import { TableSettingsClient } from './TableSettingsClient';

const notLoaded = (tablePath: string) => `Table ${tablePath} is no longer available.`;

/** Reads all settings of a table afresh. */
export function handleTableSettingsRequest(send: SendFunction, store: TableFinder): Listener<'TABLE_SETTINGS_REQUEST'> {
  const serve = serveTable('TABLE_SETTINGS_REQUEST', store, {
    accepts: { requestId: 'text' },
    echo: ({ tablePath, requestId }) => ({ tablePath, requestId }),
    notLoaded,
    run: async table => ({ settings: await readTableSettings(new TableSettingsClient(table)) }),
    fail: failure => ({ error: toControlPlaneError(failure) }),
  });
  return async (event, request) => send('TABLE_SETTINGS_RESULT', await serve(event, request));
}

/** Changes settings and reports every step. A save that has begun goes on to its end, whoever still listens. */
export function handleUpdateTableSettingsRequest(
  send: SendFunction,
  store: TableFinder,
  options?: Partial<SettingsApplyOptions>,
): Listener<'UPDATE_TABLE_SETTINGS_REQUEST'> {
  const serve = serveTable('UPDATE_TABLE_SETTINGS_REQUEST', store, {
    accepts: {
      requestId: 'text',
      draft: 'record',
      seen: 'record?',
      confirmedTableClassChange: 'any',
      confirmedPaidPrewarming: 'any',
      confirmedBillingModeChange: 'any',
      confirmedIndexCreation: 'any',
      confirmedIndexDeletions: 'any',
      confirmedReplicaCreation: 'any',
      confirmedReplicaDeletions: 'any',
      confirmedPolicyDeletion: 'any',
    },
    echo: ({ tablePath, requestId }) => ({ tablePath, requestId }),
    notLoaded,
    run: async (table, request) => {
      const { draft, seen, tablePath, requestId } = request;
      if (!draft.table || !Array.isArray(draft.globalSecondaryIndexes)) {
        throw validationError('The settings to save are incomplete. Fetch them again, then repeat your changes.');
      }
      const client = new TableSettingsClient(table);
      const onProgress: SettingsApplyOptions['onProgress'] = progress =>
        send('UPDATE_TABLE_SETTINGS_PROGRESS', { tablePath, requestId, ...progress });
      const snapshot = await readTableSettings(client);
      if (seen) requireUnchanged(seen, snapshot, draft);
      return applyTableSettings(
        client,
        { snapshot, draft: withCurrentIndexes(snapshot, draft), confirmations: readConfirmations(request) },
        { ...options, onProgress },
      );
    },
    fail: failure => ({ error: toControlPlaneError(failure) }),
  });
  return async (event, request) => send('UPDATE_TABLE_SETTINGS_RESULT', await serve(event, request));
}
