import type { Invokes, Sends } from '../../shared/protocol/channels';
import type { ChannelRegistry, Handler, Listener, SendFunction } from '../../shared/protocol/messaging';
import { handleCodeCompletionRequest } from '../agent/completion/handleCodeCompletionRequest';
import { createMcpServerManager } from '../agent/server/createMcpServerManager';
import { handleMcpServerRequest } from '../agent/server/handleMcpServerRequest';
import type { SecretBox } from '../agent/server/McpSettingsRecord';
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
import { logger } from '../logging/logger';
import { handleBackupsRequest } from '../tables/backups/handleBackupsRequest';
import { handleBulkUpdateRequest } from '../tables/bulk/handleBulkUpdateRequest';
import { handleCopyItemsRequest } from '../tables/copy/handleCopyItemsRequest';
import { handleCreateTableRequest } from '../tables/create/handleCreateTableRequest';
import { FetchStreamRegistry } from '../tables/fetch/FetchStreamRegistry';
import { handleFetchDataRequest, handlePauseStreamRequest } from '../tables/fetch/fetchHandlers';
import { handleTableDetailsRequest } from '../tables/fetch/handleTableDetailsRequest';
import { handleSaveResultsRequest } from '../tables/files/saveResults';
import {
  handleItemOperationRequest,
  handleItemOperationRequests,
  handleRecentWritesRequest,
} from '../tables/items/itemOperationHandlers';
import { handleMetricsRequest } from '../tables/metrics/handleMetricsRequest';
import { handleExecuteOperation } from '../tables/operations/handleExecuteOperation';
import { handleExecuteTransaction } from '../tables/operations/handleExecuteTransaction';
import { handleExecuteStatementRequest } from '../tables/partiql/handleExecuteStatementRequest';
import { handleDeleteTableRequest } from '../tables/removal/deleteTable';
import { handleTruncateCancel, handleTruncateRequest } from '../tables/removal/truncate';
import { cancelOn, RunningRequests } from '../tables/requests/RunningRequests';
import { handleSchemaSampleRequest } from '../tables/schema/handleSchemaSampleRequest';
import { handleVectorSearchRequest } from '../tables/schema/vectors/handleVectorSearchRequest';
import { handleTableSettingsRequest, handleUpdateTableSettingsRequest } from '../tables/settings/settingsHandlers';
import { StreamTailManager } from '../tables/streams/StreamTailManager';
import { handleTerminalDbOperation } from '../tables/terminal/handleTerminalDbOperation';
import { handleExportRequest } from '../transfer/export/handleExportRequest';
import { handleS3ExportRequest } from '../transfer/export/handleS3ExportRequest';
import { FileImporter } from '../transfer/import/FileImporter';
import { createExportScheduler } from '../transfer/schedule/createExportScheduler';
import { handleScheduledExportsRequest } from '../transfer/schedule/handleScheduledExportsRequest';

export interface BackendWiring {
  /** Removes every handler and ends what reads in the background. */
  dispose(): void;
}

export interface BackendServices {
  /** Without it no secret outlives the program. */
  secrets?: SecretBox;
}

/** Attaches the whole backend to the channels of a window or of a browser session. */
export function registerBackendHandlers(
  store: ProfileStore,
  send: SendFunction,
  registry: ChannelRegistry,
  { secrets }: BackendServices = {},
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

  const agentServer = createMcpServerManager(send, store, secrets);
  undo.push(() => void agentServer.dispose().catch(error => logger.error('[mcp] dispose failed', error)));
  handle('MCP_SERVER_REQUEST', handleMcpServerRequest(agentServer));
  handle('CODE_COMPLETION_REQUEST', handleCodeCompletionRequest);

  const exportScheduler = createExportScheduler(send, store);
  undo.push(() => exportScheduler.dispose());
  handle('SCHEDULED_EXPORTS_REQUEST', handleScheduledExportsRequest(exportScheduler));

  handle('RESET_SETTINGS', async (event, request) => {
    const reply = await handleResetSettings(event, request);
    await agentServer.reload().catch(error => logger.error('[mcp] reading the settings again failed', error));
    await exportScheduler.reload().catch(error => logger.error('Loading scheduled exports failed', error));
    return reply;
  });

  const streams = new FetchStreamRegistry();
  undo.push(() => streams.dispose());
  on('TABLE_DETAILS_REQUEST', handleTableDetailsRequest(send, store));
  on('FETCH_DATA_REQUEST', handleFetchDataRequest(send, store, streams));
  on('PAUSE_STREAM_REQUEST', handlePauseStreamRequest(streams));
  on('ITEM_OPERATION_REQUEST', handleItemOperationRequest(send, store));
  on('ITEM_OPERATION_REQUESTS', handleItemOperationRequests(send, store));
  on('RECENT_WRITES_REQUEST', handleRecentWritesRequest(send));
  handle('EXECUTE_STATEMENT_REQUEST', handleExecuteStatementRequest(store));
  handle('EXECUTE_OPERATION', handleExecuteOperation(store));
  handle('EXECUTE_TRANSACTION', handleExecuteTransaction(store));
  handle('TERMINAL_DB_OPERATION', handleTerminalDbOperation(store));
  const bulkUpdates = new RunningRequests();
  undo.push(() => bulkUpdates.cancelAll());
  handle('BULK_UPDATE_REQUEST', handleBulkUpdateRequest(send, store, { running: bulkUpdates }));
  handle('COPY_ITEMS_REQUEST', handleCopyItemsRequest(store));
  on('SAVE_RESULTS_REQUEST', handleSaveResultsRequest(send));
  const importer = new FileImporter(send, store);
  undo.push(() => importer.dispose());
  on('READ_FILE_FOR_IMPORT', importer.readFileForImport);
  on('IMPORT_START', importer.import);
  on('IMPORT_CANCEL', importer.cancel);
  on('TRUNCATE_REQUEST', handleTruncateRequest(send, store));
  on('TRUNCATE_CANCEL', handleTruncateCancel());
  on('CREATE_TABLE_REQUEST', handleCreateTableRequest(send, store));
  on('DELETE_TABLE_REQUEST', handleDeleteTableRequest(send, store));
  on('TABLE_SETTINGS_REQUEST', handleTableSettingsRequest(send, store));
  on('UPDATE_TABLE_SETTINGS_REQUEST', handleUpdateTableSettingsRequest(send, store));
  on('BACKUPS_REQUEST', handleBackupsRequest(send, store));
  handle('METRICS_REQUEST', handleMetricsRequest(store));
  handle('SCHEMA_SAMPLE_REQUEST', handleSchemaSampleRequest(store));
  handle('VECTOR_SEARCH_REQUEST', handleVectorSearchRequest(store));

  const exports = new RunningRequests();
  const s3Exports = new RunningRequests();
  undo.push(() => exports.cancelAll());
  undo.push(() => s3Exports.cancelAll());
  on('EXPORT_REQUEST', handleExportRequest(send, store, { running: exports }));
  on('EXPORT_CANCEL', cancelOn('EXPORT_CANCEL', exports));
  on('EXPORT_S3_REQUEST', handleS3ExportRequest(send, store, { running: s3Exports }));
  on('EXPORT_S3_CANCEL', cancelOn('EXPORT_S3_CANCEL', s3Exports));

  const streamTails = new StreamTailManager(send, store);
  undo.push(() => streamTails.stopAll());
  handle('STREAM_TAIL_REQUEST', streamTails.handler);

  return {
    dispose: () => {
      for (const step of undo.splice(0)) step();
    },
  };
}
