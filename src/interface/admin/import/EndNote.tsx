/*
 * Shows a closing sentence when an import has finished or its file offers no row to import, and
 * otherwise nothing.
 */
import type { ImportState } from './importState';

export interface EndNoteProps {
  state: ImportState;
  keyName: string | undefined;
}

/** Says why there is nothing more to do with the file. */
export function EndNote({ state, keyName }: EndNoteProps) {
  const text = endText(state, keyName);
  return text === undefined ? null : <p>{text}</p>;
}

function endText({ step, analysis, error }: ImportState, keyName = ''): string | undefined {
  if (step === 'finished') return 'To import again, close this window and choose a file.';
  if (step !== 'ready' || error !== undefined) return undefined;
  // Tested before the compatible rows, since a file without rows has none of those either. Without
  // an analysis neither test matches.
  if (analysis?.totalRows === 0) return 'This file contains no data rows.';
  if (analysis?.compatibleRows === 0) return `No rows contain valid required key fields (${keyName}).`;
  return undefined;
}
