/*
 * Names what FileImporter hands to both the analysis and the import, so that they work on the same
 * analysed files and running requests.
 */
import type { SendFunction } from '../../../shared/protocol/messaging';
import type { RunningRequests } from '../../tables/requests/RunningRequests';
import type { TableFinder } from '../../tables/requests/serveTable';
import type { AnalyzedFiles } from './AnalyzedFiles';

/** What both steps of an import share. */
export interface ImportServices {
  send: SendFunction;
  store: TableFinder;
  files: AnalyzedFiles;
  running: RunningRequests;
}
