import type { Invokes, Sends } from '../../shared/protocol/channels';
import type { ChannelRegistry, Handler, Listener, SendFunction } from '../../shared/protocol/messaging';
import { handleCodeCompletionRequest } from '../agent/completion/handleCodeCompletionRequest';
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
import { handleBulkUpdateRequest } from '../tables/bulk/handleBulkUpdateRequest';
import { handleCopyItemsRequest } from '../tables/copy/handleCopyItemsRequest';
import { handleCreateTableRequest } from '../tables/create/handleCreateTableRequest';
import { handleImportTableModelRequest } from '../tables/designer/handleImportTableModelRequest';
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
import { handleS3ImportConvertRequest } from '../transfer/s3/conversion/handleS3ImportConvertRequest';
import { handleGetImportDetails } from '../transfer/s3/jobs/handleGetImportDetails';
import { handleImportTableRequest } from '../transfer/s3/jobs/handleImportTableRequest';
import { importsExportsHistoryHandler } from '../transfer/s3/jobs/importsExportsHistoryHandler';
import { type DesktopServices, startDesktopServices } from './desktopServices';

export interface BackendWiring {
  /** For other backends of the program, which have none of their own. */
  backgroundServices: DesktopServices;
  /** Removes every handler and ends what reads in the background. */
  dispose(): void;
}

export interface BackendServices {
  /** Without it no secret outlives the program. */
  secrets?: SecretBox;
  /** Those of another backend, to be used in place of own ones. */
  forwarded?: DesktopServices;
}

/** Attaches the whole backend to the channels of a window or of a browser session. */
export function registerBackendHandlers(
  store: ProfileStore,
  send: SendFunction,
  registry: ChannelRegistry,
  { secrets, forwarded }: BackendServices = {},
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

  const { services: backgroundServices, dispose: endServices } = forwarded
    ? { services: forwarded, dispose: () => {} }
    : startDesktopServices({ store, send, secrets });
  undo.push(endServices);
  handle('MCP_SERVER_REQUEST', backgroundServices.MCP_SERVER_REQUEST);
  handle('SCHEDULED_EXPORTS_REQUEST', backgroundServices.SCHEDULED_EXPORTS_REQUEST);
  handle('RESET_SETTINGS', backgroundServices.RESET_SETTINGS);
  handle('CODE_COMPLETION_REQUEST', handleCodeCompletionRequest);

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
  on('IMPORT_TABLE_MODEL_REQUEST', handleImportTableModelRequest(send, store));

  const exports = new RunningRequests();
  const s3Exports = new RunningRequests();
  undo.push(() => exports.cancelAll());
  undo.push(() => s3Exports.cancelAll());
  on('EXPORT_REQUEST', handleExportRequest(send, store, { running: exports }));
  on('EXPORT_CANCEL', cancelOn('EXPORT_CANCEL', exports));
  on('EXPORT_S3_REQUEST', handleS3ExportRequest(send, store, { running: s3Exports }));
  on('EXPORT_S3_CANCEL', cancelOn('EXPORT_S3_CANCEL', s3Exports));

  on('IMPORT_TABLE_REQUEST', handleImportTableRequest(send, store));
  on('GET_IMPORT_DETAILS', handleGetImportDetails(send, store));
  on('IMPORTS_EXPORTS_REQUEST', importsExportsHistoryHandler(send, store));
  const conversions = new RunningRequests();
  undo.push(() => conversions.cancelAll());
  const s3Conversion = handleS3ImportConvertRequest(send, store, conversions);
  handle('S3_IMPORT_CONVERT_REQUEST', s3Conversion.handler);
  on('S3_IMPORT_CONVERT_CANCEL', s3Conversion.cancel);

  const streamTails = new StreamTailManager(send, store);
  undo.push(() => streamTails.stopAll());
  handle('STREAM_TAIL_REQUEST', streamTails.handler);

  return {
    backgroundServices,
    dispose: () => {
      for (const step of undo.splice(0)) step();
    },
  };
}
