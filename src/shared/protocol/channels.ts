import type * as agent from './agent';
import type * as codeCompletion from './codeCompletion';
import type { UiCommand } from './commands';
import type * as connections from './connections';
import type * as tableSettings from './tableSettings';
import type * as tables from './tables';
import type * as tableTools from './tableTools';
import type * as transfer from './transfer';
import type * as windows from './windows';

/**
 * Every channel there is. A new one takes a line here and a handler;
 * what a handler and a screen say to each other is then checked by the compiler.
 */

/** Messages of the page that nobody answers; results come back as events. */
export interface Sends {
  // profiles, regions, connections
  PROFILES_REQUEST: connections.ProfilesRequest;
  REGION_TABLES_REQUEST: connections.RegionTablesRequest;
  OPENED_REGIONS_CHANGED: connections.OpenedRegions;
  SET_LAZY_REGION_LOADING: boolean;
  RELOAD_PROFILE_REQUEST: connections.ReloadProfileRequest;
  RELOAD_PROFILE_CANCEL: connections.ProfileReference;
  MFA_CODE: connections.MfaCode;
  SSO_REQUEST: connections.ProfileReference;
  CREDENTIAL_PROCESS_REQUEST: connections.ProfileReference;
  LOAD_REQUESTED_PROFILES: unknown;
  ADD_PROFILE: connections.AddProfileRequest;
  INCLUDED_PROFILES: connections.IncludedProfilesChange;
  TEST_LOCAL_DYNAMODB_CONNECTION: connections.EndpointTestRequest;

  // settings that the backend keeps
  CHANGE_CA_PATHS: string;
  SET_PROXY: string;
  MAX_SOCKETS: string;
  REJECT_UNAUTHORIZED_HTTPS_CONNECTIONS: boolean;
  SET_CUSTOM_CONFIG_AND_CREDENTIALS_PATHS: connections.CustomAwsFilePaths;
  DISABLE_CRASH_ANALYTICS: boolean;
  CHANGE_EXCLUDED_REGIONS: connections.ExcludedRegionsChange;

  // tables and items
  TABLE_DETAILS_REQUEST: tables.TableDetailsRequest;
  FETCH_DATA_REQUEST: tables.FetchDataRequest;
  PAUSE_STREAM_REQUEST: string;
  ITEM_OPERATION_REQUEST: tables.ItemOperation;
  ITEM_OPERATION_REQUESTS: tables.ItemOperation[];
  /** Comes from a page that was just opened. */
  RECENT_WRITES_REQUEST: tables.KnownWrites;
  /** Comes before the first write of an undo of many, and after the last. */
  UNDO_RUN: tables.UndoRunNote;
  /** Begins the work, or ends it. */
  TABLE_WORK: tables.TableWork;
  SAVE_RESULTS_REQUEST: tables.SaveResultsRequest;
  TRUNCATE_REQUEST: tables.TableRequest;
  TRUNCATE_CANCEL: { requestId: string };
  DELETE_TABLE_REQUEST: tables.TableRequest;
  CREATE_TABLE_REQUEST: tables.CreateTableRequest;
  TABLE_SETTINGS_REQUEST: tables.TableRequest;
  UPDATE_TABLE_SETTINGS_REQUEST: tableSettings.UpdateTableSettingsRequest;
  IMPORT_TABLE_MODEL_REQUEST: tableTools.ImportTableModelRequest;
  BACKUPS_REQUEST: tableTools.BackupsRequest;

  // data transfer
  READ_FILE_FOR_IMPORT: transfer.ReadFileForImportRequest;
  IMPORT_START: transfer.ImportRequest;
  IMPORT_CANCEL: transfer.ImportCancelRequest;
  EXPORT_REQUEST: transfer.ExportRequest;
  EXPORT_CANCEL: { requestId: string };
  EXPORT_S3_REQUEST: transfer.S3ExportRequest;
  EXPORT_S3_CANCEL: { requestId: string };
  IMPORT_TABLE_REQUEST: transfer.ImportTableRequest;
  IMPORTS_EXPORTS_REQUEST: transfer.ImportsExportsRequest;
  GET_IMPORT_DETAILS: transfer.ImportDetailsRequest;
  S3_IMPORT_CONVERT_CANCEL: { requestId: string };

  // windows of the desktop program
  /** The name of a UI command; comes back as the event of that name. */
  UI: UiCommand;
  /** An address to open in the system's browser. */
  BROWSER: string;
  SET_AUTO_UPDATES: boolean;
  /** Whether changes would be lost with the page in the user's own browser. */
  BROWSER_UNSAVED_CHANGES: boolean;
  EDIT_ITEM_IN_A_NEW_WINDOW: windows.EditorData;
  EDITOR_READY: undefined;
  SAVE_ITEM: windows.SaveItemRequest;
  SAVE_ITEM_RESULT: windows.SaveItemResult;
}

/** Requests of the page with exactly one answer. */
export interface Invokes {
  EXECUTE_OPERATION: { request: tableTools.ExecuteOperationRequest; reply: tableTools.ExecuteReply };
  EXECUTE_TRANSACTION: { request: tableTools.ExecuteTransactionRequest; reply: tableTools.ExecuteReply };
  TERMINAL_DB_OPERATION: { request: tableTools.TerminalRequest; reply: tableTools.TerminalReply };
  EXECUTE_STATEMENT_REQUEST: { request: tables.StatementBatchRequest; reply: tables.StatementBatchResult };
  COPY_ITEMS_REQUEST: { request: tableTools.CopyItemsRequest; reply: tableTools.CopyItemsReply };
  BULK_UPDATE_REQUEST: { request: tableTools.BulkUpdateRequest; reply: tableTools.BulkUpdateReply };
  METRICS_REQUEST: { request: tableTools.MetricsRequest; reply: tableTools.MetricsResult };
  SCHEMA_SAMPLE_REQUEST: { request: tableTools.SchemaSampleRequest; reply: tableTools.SchemaSample };
  VECTOR_SEARCH_REQUEST: { request: tableTools.VectorSearchRequest; reply: tableTools.VectorSearchReply };
  STREAM_TAIL_REQUEST: { request: tableTools.StreamTailRequest; reply: tableTools.StreamTailReply };
  S3_IMPORT_CONVERT_REQUEST: { request: transfer.S3ConversionRequest; reply: transfer.S3ConversionSummary };
  SCHEDULED_EXPORTS_REQUEST: { request: transfer.ScheduledExportsRequest; reply: transfer.ScheduledExportsReply };
  MCP_SERVER_REQUEST: { request: agent.McpServerRequest; reply: agent.McpServerReply };
  CODE_COMPLETION_REQUEST: {
    request: codeCompletion.CodeCompletionRequest;
    reply: codeCompletion.CodeCompletionReply;
  };

  /** Removes everything that the backend keeps in its settings. */
  RESET_SETTINGS: { request: undefined; reply: { error?: string } };
  /** Reads or writes one of the named secrets in the system's protected storage. */
  READ_SECRET: { request: windows.SecretRequest; reply: windows.ReadSecretReply };
  WRITE_SECRET: { request: windows.WriteSecretRequest; reply: windows.WriteSecretReply };
  /** The only request that may fail: it answers with a rejection when it does not come from the main window. */
  OPEN_IN_BROWSER: { request: undefined; reply: undefined };
  /** Browser mode only. */
  BROWSER_SAVE_TEXT: { request: windows.BrowserSaveTextRequest; reply: undefined };
}

/** Messages to the page. The UI commands carry no payload. */
export interface Events extends Record<UiCommand, undefined> {
  // profiles, regions, connections
  PROFILES_RESULT: connections.ProfileSummary[];
  PROFILE_RESULT: connections.ProfileResult;
  PROFILE_INVALID: connections.InvalidProfile;
  PROFILE_LOADED: string;
  POTENTIAL_PROFILES: connections.PotentialProfiles;
  POTENTIAL_PROFILES_COUNT: number;
  NEW_DETECTED_PROFILES: { profiles: string[] };
  LOCAL_DYNAMODB_DISCOVERY_RESULT: { results: connections.EndpointTestResult[] };
  PROFILE_DISCOVERY_DIAGNOSTIC: connections.ProfileDiscoveryDiagnostic;
  REGION_RESULT: connections.RegionResult;
  RELOAD_PROFILE_STARTED: connections.ProfileReference;
  RELOAD_PROFILE_RESULT: connections.ReloadProfileResult;
  ADD_PROFILE_RESULT: connections.AddProfileResult;
  INCLUDED_PROFILES_UPDATED: connections.IncludedProfiles;
  INCLUDED_PROFILES_SAVE_FAILED: connections.IncludedProfilesSaveFailed;
  TEST_LOCAL_DYNAMODB_CONNECTION_RESULT: connections.EndpointTestReply;
  'SESSION/AUTH_REQUIRED': connections.AuthRequired;
  'SESSION/REFRESHED': connections.ProfileReference;
  'SESSION/REFRESH/ERROR': connections.SessionRefreshError;

  // tables and items
  TABLE_DETAILS_RESULT: tables.TableDetailsResult;
  FETCH_DATA_RESULT: tables.FetchDataResult;
  FETCH_DATA_ERROR: tables.FetchDataFailure;
  ITEM_OPERATION_RESULT: tables.ItemOperationResult;
  ITEM_OPERATION_RESULTS: tables.ItemOperationResult[];
  RECENT_WRITES_RESULT: tables.RecentWrites;
  /** Comes when the page has been told more. */
  WRITES_TOLD: tables.KnownWrites;
  /** Work whose end no page has told. */
  TABLE_WORK_OPEN: tables.TableWork;
  SAVE_RESULTS_RESULT: tables.SaveResultsResult;
  TRUNCATE_RESULT: tables.TruncateResult;
  DELETE_TABLE_RESULT: tables.DeleteTableResult;
  CREATE_TABLE_PROGRESS: undefined;
  CREATE_TABLE_SUCCESS: tables.CreateTableSuccess;
  CREATE_TABLE_ERROR: string;
  TABLE_SETTINGS_RESULT: tableSettings.TableSettingsResult;
  UPDATE_TABLE_SETTINGS_PROGRESS: tableSettings.UpdateTableSettingsProgress;
  UPDATE_TABLE_SETTINGS_RESULT: tableSettings.UpdateTableSettingsResult;
  IMPORT_TABLE_MODEL_PROGRESS: tableTools.ImportTableModelProgress;
  IMPORT_TABLE_MODEL_RESPONSE: tableTools.ImportTableModelResponse;
  BACKUPS_RESULT: tableTools.BackupsResult;
  BULK_UPDATE_PROGRESS: tableTools.BulkUpdateProgress;
  STREAM_TAIL_RECORDS: tableTools.StreamTailEvent;

  // data transfer and agent access
  IMPORT_ANALYSIS_PROGRESS: transfer.ImportAnalysisProgress;
  IMPORT_ANALYSIS: transfer.ImportAnalysis;
  IMPORT_PROGRESS: transfer.ImportProgress;
  EXPORT_RESULT: transfer.ExportProgress;
  EXPORT_S3_RESULT: transfer.S3ExportProgress;
  IMPORT_TABLE_SUCCESS: transfer.ImportTableSuccess;
  IMPORT_TABLE_ERROR: transfer.ImportTableFailure;
  IMPORTS_EXPORTS_RESULT: transfer.ImportsExportsResult;
  IMPORT_DETAILS_RESULT: transfer.ImportDetailsResult;
  S3_IMPORT_CONVERT_PROGRESS: transfer.S3ConversionProgress;
  SCHEDULED_EXPORTS_CHANGED: transfer.ScheduledExportsChange;
  MCP_SERVER_STATUS: agent.McpServerStatus;
  MCP_WRITE_PERFORMED: agent.McpWriteRecord;

  // windows
  THEME_CHANGED: { theme: 'dark' | 'light' };
  SET_DATA: windows.EditorData;
  SAVE_ITEM: windows.RelayedSaveItemRequest;
  SAVE_ITEM_RESULT: windows.SaveItemOutcome;
  BROWSER_DOWNLOAD_READY: { id: string; name: string };
  BROWSER_OPEN_EXTERNAL: { url: string };
}

/** Events of the services that exist once, in the main process; a browser session gets copies of them. */
export const BACKGROUND_EVENT_CHANNELS = [
  'SCHEDULED_EXPORTS_CHANGED',
  'MCP_SERVER_STATUS',
  'MCP_WRITE_PERFORMED',
] as const satisfies readonly (keyof Events)[];

/** Requests that a browser session hands on to the main process. */
export const DESKTOP_SERVICE_CHANNELS = [
  'SCHEDULED_EXPORTS_REQUEST',
  'MCP_SERVER_REQUEST',
  'RESET_SETTINGS',
] as const satisfies readonly (keyof Invokes)[];
