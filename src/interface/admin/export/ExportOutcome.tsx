/*
 * Turns the state of an export into what the user sees: nothing, an error, a success note, or a
 * spinner with progress. It keeps no state of its own. The link in the success note hands the
 * saved path to the platform's shell.
 */
import { countOf } from '../../../shared/text/countOf';
import { platform } from '../../platform';
import { notifyError } from '../../state/Notifications';
import { Button, Callout, HelperText, ProgressBar, Spinner } from '../../ui';
import type { ExportState } from './useTableExport';

/** How far an export is, or how it ended. */
export function ExportOutcome({ state }: { state: ExportState }) {
  switch (state.status) {
    case 'idle':
      return null;
    case 'failed':
      return (
        <Callout tone="danger" icon role="alert">
          {state.error}
        </Callout>
      );
    // An export to S3 ends with neither path nor count, so it gets no link and no number. A count
    // of 0 is still named, as only undefined hides it.
    case 'done': {
      const { filePath, itemCount } = state;
      return (
        <Callout tone="success" icon role="status">
          Table Exported!{itemCount !== undefined && ` ${countOf(itemCount, 'record')}.`}
          {filePath && (
            <Button variant="link" size="xs" className="ml-2" onClick={() => void showFile(filePath)}>
              {platform.kind === 'desktop' ? 'Show file' : 'Download again'}
            </Button>
          )}
        </Callout>
      );
    }
    case 'running':
      return (
        <div className="flex flex-col gap-2">
          <div role="status" className="flex items-start gap-2 tabular-nums wrap-anywhere">
            <Spinner />
            {state.text}
          </div>
          {state.percent > 0 && <ProgressBar label="Export" value={state.percent} />}
          {state.pace && <HelperText className="tabular-nums">{state.pace}</HelperText>}
        </div>
      );
  }
}

/**
 * Handles its own failure, because the click handler drops the promise.
 */
async function showFile(path: string): Promise<void> {
  try {
    await platform.shell.showItemInFolder(path);
  } catch (error) {
    notifyError(error, 'The file cannot be shown');
  }
}
