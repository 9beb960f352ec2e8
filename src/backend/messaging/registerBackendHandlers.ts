import type { Invokes, Sends } from '../../shared/protocol/channels';
import type { ChannelRegistry, Handler, Listener, SendFunction } from '../../shared/protocol/messaging';
import { handleTestLocalDynamodbConnection } from '../connections/endpoints/handleTestLocalDynamodbConnection';
import { handleAddProfile } from '../connections/files/handleAddProfile';
import { handleIncludedProfiles } from '../connections/preferences/handleIncludedProfiles';
import {
  handleChangeExcludedRegions,
  handleOpenedRegionsChanged,
  handleRegionTablesRequest,
  handleSetLazyRegionLoading,
} from '../connections/regions/regionHandlers';
import { handleResetSettings } from '../connections/settings/handleResetSettings';
import {
  handleChangeCaPaths,
  handleDisableCrashAnalytics,
  handleMaxSockets,
  handleRejectUnauthorizedHttpsConnections,
  handleSetCustomConfigAndCredentialsPaths,
  handleSetProxy,
} from '../connections/settings/settingsHandlers';
import type { ProfileStore } from '../connections/store/ProfileStore';
import { handleReloadProfileCancel, handleReloadProfileRequest } from '../connections/store/reload/reloadHandlers';
import { handleProfilesRequest } from '../connections/summaries/handleProfilesRequest';
import { handleBackupsRequest } from '../tables/backups/handleBackupsRequest';
import { handleCreateTableRequest } from '../tables/create/handleCreateTableRequest';
import { FetchStreamRegistry } from '../tables/fetch/FetchStreamRegistry';
import { handleFetchDataRequest, handlePauseStreamRequest } from '../tables/fetch/fetchHandlers';
import { handleTableDetailsRequest } from '../tables/fetch/handleTableDetailsRequest';
import { handleSaveResultsRequest } from '../tables/files/saveResults';
import { handleItemOperationRequest, handleItemOperationRequests } from '../tables/items/itemOperationHandlers';
import { handleMetricsRequest } from '../tables/metrics/handleMetricsRequest';
import { handleExecuteOperation } from '../tables/operations/handleExecuteOperation';
import { handleExecuteTransaction } from '../tables/operations/handleExecuteTransaction';
import { handleExecuteStatementRequest } from '../tables/partiql/handleExecuteStatementRequest';
import { handleDeleteTableRequest } from '../tables/removal/deleteTable';
import { handleTruncateCancel, handleTruncateRequest } from '../tables/removal/truncate';
import { handleTableSettingsRequest, handleUpdateTableSettingsRequest } from '../tables/settings/settingsHandlers';
import { StreamTailManager } from '../tables/streams/StreamTailManager';
import { handleTerminalDbOperation } from '../tables/terminal/handleTerminalDbOperation';

export interface BackendWiring {
  /** Removes every handler and ends what reads in the background. */
  dispose(): void;
}

/** Attaches the whole backend to the channels of a window or of a browser session. */
export function registerBackendHandlers(
  store: ProfileStore,
  send: SendFunction,
  registry: ChannelRegistry,
): BackendWiring {
  const undo: (() => void)[] = [];
  const on = <C extends keyof Sends>(channel: C, listener: Listener<C>) => {
    registry.on(channel, listener);
    undo.push(() => registry.removeListener(channel, listener));
  };
  const handle = <C extends keyof Invokes>(channel: C, handler: Handler<C>) => {
    registry.removeHandler(channel);
    registry.handle(channel, handler);
    undo.push(() => registry.removeHandler(channel));
  };

  // The menu's commands and those of the palette take the same way back to the page.
  on('UI', (_event, command) => send(command));

  on('ADD_PROFILE', handleAddProfile(send));
  on('PROFILES_REQUEST', handleProfilesRequest(send, store));
  on('RELOAD_PROFILE_REQUEST', handleReloadProfileRequest(send, store));
  on('RELOAD_PROFILE_CANCEL', handleReloadProfileCancel(store));
  on('REGION_TABLES_REQUEST', handleRegionTablesRequest(store));
  on('OPENED_REGIONS_CHANGED', handleOpenedRegionsChanged(send));
  on('SET_LAZY_REGION_LOADING', handleSetLazyRegionLoading(send));
  on('INCLUDED_PROFILES', handleIncludedProfiles(send));
  on('CHANGE_EXCLUDED_REGIONS', handleChangeExcludedRegions(send));
  on('TEST_LOCAL_DYNAMODB_CONNECTION', handleTestLocalDynamodbConnection(send));

  on('CHANGE_CA_PATHS', handleChangeCaPaths(send));
  on('SET_PROXY', handleSetProxy(send));
  on('MAX_SOCKETS', handleMaxSockets(send));
  on('REJECT_UNAUTHORIZED_HTTPS_CONNECTIONS', handleRejectUnauthorizedHttpsConnections(send));
  on('SET_CUSTOM_CONFIG_AND_CREDENTIALS_PATHS', handleSetCustomConfigAndCredentialsPaths(send));
  on('DISABLE_CRASH_ANALYTICS', handleDisableCrashAnalytics(send));
  handle('RESET_SETTINGS', handleResetSettings);

  const streams = new FetchStreamRegistry();
  undo.push(() => streams.dispose());
  on('TABLE_DETAILS_REQUEST', handleTableDetailsRequest(send, store));
  on('FETCH_DATA_REQUEST', handleFetchDataRequest(send, store, streams));
  on('PAUSE_STREAM_REQUEST', handlePauseStreamRequest(streams));
  on('ITEM_OPERATION_REQUEST', handleItemOperationRequest(send, store));
  on('ITEM_OPERATION_REQUESTS', handleItemOperationRequests(send, store));
  handle('EXECUTE_STATEMENT_REQUEST', handleExecuteStatementRequest(store));
  handle('EXECUTE_OPERATION', handleExecuteOperation(store));
  handle('EXECUTE_TRANSACTION', handleExecuteTransaction(store));
  handle('TERMINAL_DB_OPERATION', handleTerminalDbOperation(store));
  on('SAVE_RESULTS_REQUEST', handleSaveResultsRequest(send));
  on('TRUNCATE_REQUEST', handleTruncateRequest(send, store));
  on('TRUNCATE_CANCEL', handleTruncateCancel());
  on('CREATE_TABLE_REQUEST', handleCreateTableRequest(send, store));
  on('DELETE_TABLE_REQUEST', handleDeleteTableRequest(send, store));
  on('TABLE_SETTINGS_REQUEST', handleTableSettingsRequest(send, store));
  on('UPDATE_TABLE_SETTINGS_REQUEST', handleUpdateTableSettingsRequest(send, store));
  on('BACKUPS_REQUEST', handleBackupsRequest(send, store));
  handle('METRICS_REQUEST', handleMetricsRequest(store));

  const streamTails = new StreamTailManager(send, store);
  undo.push(() => streamTails.stopAll());
  handle('STREAM_TAIL_REQUEST', streamTails.handler);

  return {
    dispose: () => {
      for (const step of undo.splice(0)) step();
    },
  };
}
