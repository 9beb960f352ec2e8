/*
 * Attaches imports, exports and the conversion of files for import, and ties their running work to
 * the page. Each kind of work has its own object, shared by the listener that starts it and the
 * one that cancels it. No ending is given to atEnd, and none is needed: channels.dispose runs the
 * page endings first.
 */
import type { SendFunction } from '../../shared/protocol/messaging';
import type { ProfileStore } from '../connections/store/ProfileStore';
import { cancelOn, RunningRequests } from '../tables/requests/RunningRequests';
import { handleExportRequest } from '../transfer/export/handleExportRequest';
import { handleS3ExportRequest } from '../transfer/export/handleS3ExportRequest';
import { FileImporter } from '../transfer/import/FileImporter';
import { handleS3ImportConvertRequest } from '../transfer/s3/conversion/handleS3ImportConvertRequest';
import { handleGetImportDetails } from '../transfer/s3/jobs/handleGetImportDetails';
import { handleImportTableRequest } from '../transfer/s3/jobs/handleImportTableRequest';
import { importsExportsHistoryHandler } from '../transfer/s3/jobs/importsExportsHistoryHandler';
import type { ChannelHandlers } from './ChannelHandlers';

/** Imports and exports. */
export function registerTransferHandlers(channels: ChannelHandlers, send: SendFunction, store: ProfileStore): void {
  const importer = new FileImporter(send, store);
  channels.atPageEnd(() => importer.dispose());
  // These three are handed over as bare functions, so each must keep its own this to work on the
  // shared importer.
  channels.on('READ_FILE_FOR_IMPORT', importer.readFileForImport);
  channels.on('IMPORT_START', importer.import);
  channels.on('IMPORT_CANCEL', importer.cancel);

  // Two registries, so that a cancel on one export channel cannot touch an export of the other
  // kind.
  const exports = new RunningRequests();
  const s3Exports = new RunningRequests();
  channels.atPageEnd(() => exports.cancelAll());
  channels.atPageEnd(() => s3Exports.cancelAll());
  channels.on('EXPORT_REQUEST', handleExportRequest(send, store, { running: exports }));
  channels.on('EXPORT_CANCEL', cancelOn('EXPORT_CANCEL', exports));
  channels.on('EXPORT_S3_REQUEST', handleS3ExportRequest(send, store, { running: s3Exports }));
  channels.on('EXPORT_S3_CANCEL', cancelOn('EXPORT_S3_CANCEL', s3Exports));

  channels.on('IMPORT_TABLE_REQUEST', handleImportTableRequest(send, store));
  channels.on('GET_IMPORT_DETAILS', handleGetImportDetails(send, store));
  channels.on('IMPORTS_EXPORTS_REQUEST', importsExportsHistoryHandler(send, store));
  const conversions = new RunningRequests();
  channels.atPageEnd(() => conversions.cancelAll());
  // Returns a pair that works on the same conversions. The cancel comes as a separate message and
  // can run while the handler's promise is still open, because the router does not queue requests
  // behind each other.
  const s3Conversion = handleS3ImportConvertRequest(send, store, conversions);
  channels.handle('S3_IMPORT_CONVERT_REQUEST', s3Conversion.handler);
  channels.on('S3_IMPORT_CONVERT_CANCEL', s3Conversion.cancel);
}
