/*
 * Turns each report about an import into the next state, as a new object that leaves the old one
 * as it was. The path runs from FIRST_STATE through the analysis to 'ready', and from there
 * through the progress reports to 'finished'. The steps 'importing' and 'cancelling' are not set
 * here: whoever starts or cancels has to set them, and the progress reports keep them until the
 * last one. isBusy and canImport answer from the same state what the dialog may offer.
 */
import type {
  ImportAnalysis,
  ImportAnalysisProgress,
  ImportFailure,
  ImportProgress,
} from '../../../shared/protocol/transfer';
import { countOf, formatCount } from '../../../shared/text/countOf';

/** How far an import is, from choosing the file to the last row. */
export interface ImportState {
  step: 'analysing' | 'ready' | 'importing' | 'cancelling' | 'finished';
  text: string;
  /** Of the step, up to 100. */
  percent: number;
  /** Rows done and all rows, while they are written. */
  done: number;
  total: number;
  analysis?: ImportAnalysis;
  failures: readonly ImportFailure[];
  omittedFailureCount: number;
  /**
   * Each progress report replaces it, also with undefined, so the error of one batch goes away
   * with the next report that has none.
   */
  error?: string | undefined;
  /**
   * Set by the last report of an import that began; until then progress reports leave it alone.
   */
  logFile?: string | undefined;
}

export const FIRST_STATE: ImportState = {
  step: 'analysing',
  text: 'Analyzing the complete file...',
  percent: 0,
  done: 0,
  total: 0,
  failures: [],
  omittedFailureCount: 0,
};

export function afterAnalysisProgress(state: ImportState, progress: ImportAnalysisProgress): ImportState {
  const percent = percentOf(progress.bytesRead, progress.totalBytes);
  const rows = progress.rowsRead.toLocaleString();
  return { ...state, percent, text: `Analyzing ${percent}% (${rows} rows scanned)...` };
}

/**
 * Reaches 'ready' even with an error, whose message then stands in place of the text. canImport is
 * what keeps such a file from being imported.
 */
export function afterAnalysis(state: ImportState, analysis: ImportAnalysis): ImportState {
  const { totalRows, compatibleRows, failures, omittedFailureCount, error } = analysis;
  const text = `Analyzed ${totalRows.toLocaleString()} rows; ${compatibleRows.toLocaleString()} contain the required keys.`;
  return {
    ...state,
    step: 'ready',
    text: error === undefined ? text : '',
    total: totalRows,
    analysis,
    failures,
    omittedFailureCount,
    error,
  };
}

export function afterImportProgress(state: ImportState, progress: ImportProgress): ImportState {
  // One that never began has no counts.
  if (!('toImport' in progress)) return { ...state, step: 'finished', text: '', error: progress.error };
  const { isFinished, toImport: total, processedCount: done, cancelled, logFile } = progress;
  const { failures, omittedFailureCount, error } = progress;
  const news = { ...state, total, done, failures, omittedFailureCount, error };
  const { importedCount, failedCount, skippedCount, unansweredCount, cancelledCount } = progress;
  const [imported, failed, skipped] = [importedCount, failedCount, skippedCount].map(formatCount);
  if (isFinished) {
    const unanswered = textOfRows(unansweredCount, 'sent without an answer and may or may not be in the table');
    const unattempted = cancelled ? textOfRows(cancelledCount, 'not attempted (cancelled)') : '';
    // Whoever meant to change items may have written their keys in another way.
    const newCount = progress.overwrittenCount > 0 ? 0 : importedCount - progress.mergedCount;
    // Ten imported rows, four of them merged and none overwritten, give "6 of the imported items
    // are new." One overwritten item is enough to drop the sentence.
    const added =
      newCount > 0 ? ` ${formatCount(newCount)} of the imported items ${newCount === 1 ? 'is' : 'are'} new.` : '';
    // Several rows may have become one item.
    const text = `${countOf(importedCount, 'row')} imported, ${failed} failed, ${skipped} skipped.${added}${unanswered}${unattempted}`;
    return { ...news, step: 'finished', text, logFile };
  }
  const percent = percentOf(done, total);
  // Keeps the text that was set on cancelling, which the counts of late reports would otherwise
  // replace; the bar still moves on.
  if (state.step === 'cancelling') return { ...news, percent };
  const counts = `${imported} imported, ${failed} failed, ${skipped} skipped.`;
  return { ...news, percent, text: `Processed ${done.toLocaleString()} of ${total.toLocaleString()}: ${counts}` };
}

/** One more sentence, when there are such rows. */
function textOfRows(count: number, whatBecameOfThem: string): string {
  // Begins with a space because it is appended to a sentence, and gives nothing for 0.
  return count === 0 ? '' : ` ${countOf(count, 'row')} ${count === 1 ? 'was' : 'were'} ${whatBecameOfThem}.`;
}

/** Full only when the work is done. */
function percentOf(done: number, total: number): number {
  // 1,999 of 2,000 would round to 100 and is held at 99. A total of 0 gives 0 instead of a
  // division by zero.
  return total > 0 ? Math.min(99, Math.round((done / total) * 100)) : 0;
}

export function isBusy({ step }: ImportState): boolean {
  return step !== 'ready' && step !== 'finished';
}

export function canImport({ step, analysis, error }: ImportState): boolean {
  // All three are needed: an analysis can count compatible rows and still carry an error.
  return step === 'ready' && error === undefined && (analysis?.compatibleRows ?? 0) > 0;
}
