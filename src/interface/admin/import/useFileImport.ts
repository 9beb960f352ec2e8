/*
 * Drives one file import: asks over the channel for the file to be read, then on `start` for its
 * rows to be written, and folds the answers into one `ImportState`. Three listeners drop messages
 * that carry another id and pass the rest through the functions of `importState`. One id serves
 * both phases, as `requestId` while reading and as `handleId` while writing. The last progress
 * message also decides the notification and whether `onWritten` is called.
 */
import { useEffect, useRef, useState } from 'react';
import type { ImportProgress, ImportRequest } from '../../../shared/protocol/transfer';
import { countOf } from '../../../shared/text/countOf';
import { platform } from '../../platform';
import { notifyInfo, notifySuccess, notifyWarning } from '../../state/Notifications';
import { beginTableWork } from '../../state/tableWork';
import { useIpcListener } from '../../utils/useIpcListener';
import { paceText } from '../parts/paceText';
import {
  afterAnalysis,
  afterAnalysisProgress,
  afterImportProgress,
  FIRST_STATE,
  type ImportState,
} from './importState';

export interface ChosenFile {
  filePath: string;
  tablePath: string;
  /** Names this import in every message. */
  requestId: string;
}

export interface FileImport {
  state: ImportState;
  /** How fast the rows are written and how long that will take. */
  pace: string | undefined;
  start: (options: Omit<ImportRequest, 'handleId' | 'tablePath'>) => void;
  /** Ends what is running. What was written stays. */
  cancel: () => void;
}

/** Has the backend read the file, and then import it; follows both. Says when the table has new items for good. */
export function useFileImport({ filePath, tablePath, requestId }: ChosenFile, onWritten: () => void): FileImport {
  const [state, setState] = useState(FIRST_STATE);
  const [startedAt, setStartedAt] = useState(0);
  const askedFor = useRef('');
  const isWriting = state.step === 'importing' || state.step === 'cancelling';
  // What `beginTableWork` returns becomes the cleanup of the effect, so the work ends once writing
  // stops or the component goes away. Going from importing to cancelling keeps `isWriting` true
  // and does not interrupt it.
  useEffect(() => (isWriting ? beginTableWork('import', tablePath) : undefined), [isWriting, tablePath]);

  useIpcListener('IMPORT_ANALYSIS_PROGRESS', progress => {
    if (progress.requestId === requestId) setState(before => afterAnalysisProgress(before, progress));
  });
  useIpcListener('IMPORT_ANALYSIS', analysis => {
    if (analysis.requestId === requestId) setState(before => afterAnalysis(before, analysis));
  });
  useIpcListener('IMPORT_PROGRESS', progress => {
    if (progress.handleId !== requestId) return;
    setState(before => afterImportProgress(before, progress));
    if (!progress.isFinished) return;
    if (progress.error === undefined) notifyEnd(progress);
    // Rows without an answer count too, since their writes may have reached the table: 0 imported
    // and 3 unanswered still call `onWritten`, also after an error or a cancellation.
    if ('toImport' in progress && progress.importedCount + progress.unansweredCount > 0) onWritten();
  });
  useEffect(() => {
    // The same file is not read twice, also when the effect runs again.
    if (askedFor.current === requestId) return;
    // Noted before sending, so a second run with the same id returns early, while a new id is
    // asked for.
    askedFor.current = requestId;
    platform.channelClient.send('READ_FILE_FOR_IMPORT', { filePath, tablePath, requestId });
  }, [filePath, tablePath, requestId]);

  return {
    state,
    pace: isWriting ? paceText({ ...state, elapsedMs: Date.now() - startedAt }) : undefined,
    start: options => {
      setStartedAt(Date.now());
      setState({ ...state, step: 'importing', text: 'Preparing...', percent: 0 });
      platform.channelClient.send('IMPORT_START', { ...options, handleId: requestId, tablePath });
    },
    cancel: () => {
      // While the file is still being read the state stays as it is, but the message below goes
      // out in either phase.
      if (isWriting) {
        setState({ ...state, step: 'cancelling', text: 'Cancelling; waiting for in-flight writes to finish...' });
      }
      platform.channelClient.send('IMPORT_CANCEL', { requestId, handleId: requestId });
    },
  };
}

function notifyEnd(progress: ImportProgress): void {
  if (!('toImport' in progress)) return;
  // Checked first, so a cancelled import that also had failed rows is reported as cancelled.
  if (progress.cancelled) notifyWarning('Import cancelled. Completed writes were kept.');
  else if (progress.failedCount + progress.unansweredCount > 0) {
    notifyWarning('Import completed with row failures. Review the summary and log.');
  } else if (progress.importedCount > 0) notifySuccess('Data Imported!');
  else notifyInfo(`Nothing was imported: ${countOf(progress.skippedCount, 'row')} skipped.`);
}
