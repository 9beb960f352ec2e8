/*
 * Shows how an import is going: its text, a spinner and bar while it is busy, and a link to the
 * log as soon as the state names one. What it draws comes from the state and pace handed in;
 * opening the log goes through the platform, and a failure there ends as a notice.
 */
import type { Ref } from 'react';
import { platform } from '../../platform';
import { notifyError } from '../../state/Notifications';
import { Button, HelperText, ProgressBar, Spinner } from '../../ui';
import { type ImportState, isBusy } from './importState';

export interface ImportStatusProps {
  state: ImportState;
  pace: string | undefined;
  /** Can take the focus. */
  ref: Ref<HTMLDivElement>;
}

/** How far the import is, or how it ended. */
export function ImportStatus({ state, pace, ref }: ImportStatusProps) {
  const { text, logFile, percent } = state;
  const isRunning = isBusy(state);
  // Nothing is drawn without text, log or running work, so the ref is empty then and its holder
  // must allow for null.
  if (!text && !logFile && !isRunning) return null;
  return (
    <div ref={ref} tabIndex={-1} className="flex flex-col gap-2 outline-none">
      <div role="status" className="flex items-center gap-2 tabular-nums wrap-anywhere">
        {isRunning && <Spinner />}
        {text}
        {logFile && (
          <Button variant="link" size="xs" onClick={() => void openLog(logFile)}>
            Open log
          </Button>
        )}
      </div>
      {isRunning && <ProgressBar label="Import" value={percent} />}
      {pace && <HelperText className="tabular-nums">{pace}</HelperText>}
    </div>
  );
}

async function openLog(path: string): Promise<void> {
  // The await after return matters: without it a rejection from the desktop shell would pass the
  // catch by, and the click discards the promise.
  try {
    // A browser has no folder to show. There the program says where the log is.
    if (platform.kind === 'desktop') return await platform.shell.showItemInFolder(path);
    const problem = await platform.shell.openPath(path);
    if (problem) notifyError(problem);
  } catch (error) {
    notifyError(error, 'The log cannot be opened');
  }
}
