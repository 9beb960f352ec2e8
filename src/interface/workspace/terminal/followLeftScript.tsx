import { parseTablePath } from '../../../shared/text/tablePath';
import type { ScriptOutcome } from '../../scripts';
import { notifyError, notifyInfo } from '../../state/Notifications';
import { Button, dismissToast, showToast } from '../../ui';

const SILENCE_MS = 1_000;

interface LeftScript {
  tablePath: string;
  /** Absent when it has returned already, and only its calls go on. */
  outcome: Promise<ScriptOutcome> | undefined;
  /** Resolves when nothing of the script runs any more. */
  end: Promise<void>;
  stop: () => void;
}

/** Lets a script run to its end whose place is gone: half of its changes are worse than all. The user can stop it. */
export async function followLeftScript({ tablePath, outcome, end, stop }: LeftScript): Promise<void> {
  const { tableName } = parseTablePath(tablePath);
  let toast: string | undefined;
  const timer = setTimeout(() => {
    toast = showToast(
      <>
        {`The script for ${tableName} is still running.`}
        <Button size="xs" className="mt-2 flex" onClick={stop}>
          Stop it
        </Button>
      </>,
      { duration: Number.POSITIVE_INFINITY },
    );
  }, SILENCE_MS);
  const result = await outcome;
  await end;
  clearTimeout(timer);
  stop();
  if (toast) dismissToast(toast);
  if (result?.status === 'failed') {
    notifyError(`Some of its changes may have been made. ${result.text}`, `The script for ${tableName} failed`);
  } else if (toast) notifyInfo(`The script for ${tableName} has ended.`);
}
