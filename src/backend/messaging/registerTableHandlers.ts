/*
 * Attaches the table handlers and creates the objects that let them stop work under way. What
 * matters is the lifetime: most running work is tied to the page, while bulk updates last until
 * the whole backend ends. Page endings run in the order of their registration and stay registered,
 * so they run again for each later page and once more in dispose. They must therefore bear
 * repeated calls, leave their objects usable for the next page, and not throw, or the endings
 * after them would be skipped.
 */
import type { SendFunction } from '../../shared/protocol/messaging';
import type { ProfileStore } from '../connections/store/ProfileStore';
import { handleBackupsRequest } from '../tables/backups/handleBackupsRequest';
import { handleBulkUpdateRequest } from '../tables/bulk/handleBulkUpdateRequest';
import { handleCopyItemsRequest } from '../tables/copy/handleCopyItemsRequest';
import { handleCreateTableRequest } from '../tables/create/handleCreateTableRequest';
import { handleImportTableModelRequest } from '../tables/designer/handleImportTableModelRequest';
import { FetchStreamRegistry } from '../tables/fetch/FetchStreamRegistry';
import { handleFetchDataRequest, handlePauseStreamRequest } from '../tables/fetch/fetchHandlers';
import { handleTableDetailsRequest } from '../tables/fetch/handleTableDetailsRequest';
import { handleSaveResultsRequest } from '../tables/files/saveResults';
import { handleRecentWritesRequest } from '../tables/items/handleRecentWritesRequest';
import {
  handleItemOperationRequest,
  handleItemOperationRequests,
  handleTableWork,
  handleUndoRun,
  journal,
  runningSaves,
} from '../tables/items/itemOperationHandlers';
import { handleMetricsRequest } from '../tables/metrics/handleMetricsRequest';
import { handleExecuteOperation } from '../tables/operations/handleExecuteOperation';
import { handleExecuteTransaction } from '../tables/operations/handleExecuteTransaction';
import { handleExecuteStatementRequest } from '../tables/partiql/handleExecuteStatementRequest';
import { handleDeleteTableRequest } from '../tables/removal/deleteTable';
import { endTruncations, handleTruncateCancel, handleTruncateRequest } from '../tables/removal/truncate';
import { PageWork } from '../tables/requests/PageWork';
import { RunningRequests } from '../tables/requests/RunningRequests';
import { handleSchemaSampleRequest } from '../tables/schema/handleSchemaSampleRequest';
import { handleVectorSearchRequest } from '../tables/schema/vectors/handleVectorSearchRequest';
import { handleTableSettingsRequest, handleUpdateTableSettingsRequest } from '../tables/settings/settingsHandlers';
import { StreamTailManager } from '../tables/streams/StreamTailManager';
import { handleTerminalDbOperation } from '../tables/terminal/handleTerminalDbOperation';
import type { ChannelHandlers } from './ChannelHandlers';

/** Reading, writing and changing tables. */
export function registerTableHandlers(channels: ChannelHandlers, send: SendFunction, store: ProfileStore): void {
  // One registry for fetching and pausing: a pause can only find a stream that was entered in the
  // same object.
  const streams = new FetchStreamRegistry();
  channels.atPageEnd(() => streams.dispose());
  channels.on('TABLE_DETAILS_REQUEST', handleTableDetailsRequest(send, store));
  channels.on('FETCH_DATA_REQUEST', handleFetchDataRequest(send, store, streams));
  channels.on('PAUSE_STREAM_REQUEST', handlePauseStreamRequest(streams));
  channels.on('ITEM_OPERATION_REQUEST', handleItemOperationRequest(send, store));
  channels.on('ITEM_OPERATION_REQUESTS', handleItemOperationRequests(send, store));
  channels.on('RECENT_WRITES_REQUEST', handleRecentWritesRequest(send));
  // The journal and runningSaves come from their module, not from this call, so all registrations
  // in one thread work with the same two objects.
  channels.atPageEnd(() => journal.endPage());
  channels.on('TABLE_WORK', handleTableWork);
  channels.atPageEnd(() => runningSaves.endRunsOfPage());
  channels.on('UNDO_RUN', handleUndoRun(store));
  // Shared by statements, operations, transactions, copies and table deletions, so a single ending
  // reaches all five when the page goes.
  const pageWork = new PageWork();
  channels.atPageEnd(() => pageWork.end());
  channels.handle('EXECUTE_STATEMENT_REQUEST', handleExecuteStatementRequest(store, { running: pageWork }));
  channels.handle('EXECUTE_OPERATION', handleExecuteOperation(store, { running: pageWork }));
  channels.handle('EXECUTE_TRANSACTION', handleExecuteTransaction(store, { running: pageWork }));
  // Gets only the store; no ending registered here stops a terminal operation.
  channels.handle('TERMINAL_DB_OPERATION', handleTerminalDbOperation(store));
  // Kept apart from pageWork because a bulk update outlives its page. If the page reloads halfway,
  // endPage passes it by and the update goes on; only dispose, which runs the endings given to
  // atEnd, cancels it.
  const bulkUpdates = new RunningRequests();
  channels.atEnd(() => bulkUpdates.cancelAll());
  channels.handle('BULK_UPDATE_REQUEST', handleBulkUpdateRequest(send, store, { running: bulkUpdates }));
  channels.handle('COPY_ITEMS_REQUEST', handleCopyItemsRequest(store, { running: pageWork }));
  channels.on('SAVE_RESULTS_REQUEST', handleSaveResultsRequest(send));
  // The running truncations are not held here: the ending is a plain function of the truncate
  // module, and the cancel listener below is made without arguments.
  channels.atPageEnd(endTruncations);
  channels.on('TRUNCATE_REQUEST', handleTruncateRequest(send, store));
  channels.on('TRUNCATE_CANCEL', handleTruncateCancel());
  channels.on('CREATE_TABLE_REQUEST', handleCreateTableRequest(send, store));
  // Serves 'send' messages, unlike the other users of pageWork, which are handlers for 'invoke';
  // the page's end reaches it all the same.
  channels.on('DELETE_TABLE_REQUEST', handleDeleteTableRequest(send, store, { running: pageWork }));
  channels.on('TABLE_SETTINGS_REQUEST', handleTableSettingsRequest(send, store));
  channels.on('UPDATE_TABLE_SETTINGS_REQUEST', handleUpdateTableSettingsRequest(send, store));
  channels.on('BACKUPS_REQUEST', handleBackupsRequest(send, store));
  channels.handle('METRICS_REQUEST', handleMetricsRequest(store));
  channels.handle('SCHEMA_SAMPLE_REQUEST', handleSchemaSampleRequest(store));
  channels.handle('VECTOR_SEARCH_REQUEST', handleVectorSearchRequest(store));
  channels.on('IMPORT_TABLE_MODEL_REQUEST', handleImportTableModelRequest(send, store));

  // A single manager for all tails, so that stopAll at the end of the page reaches each one that
  // its handler started.
  const streamTails = new StreamTailManager(send, store);
  channels.atPageEnd(() => streamTails.stopAll());
  // Passed on without its object: the router calls it as a bare function, so it must not rely on
  // the caller for its this.
  channels.handle('STREAM_TAIL_REQUEST', streamTails.handler);
}
