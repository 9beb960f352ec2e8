import { parseTablePath } from '../../../shared/text/tablePath';
import { notifyInfo } from '../../state/Notifications';
import { Button, dismissToast, showToast } from '../../ui';

const SILENCE_MS = 1_000;

interface LeftScript {
  tablePath: string;
  /** Resolves when nothing of the script runs any more. */
  end: Promise<void>;
  stop: () => void;
}

/** Lets a script run to its end whose place is gone: half of its changes are worse than all. The user can stop it. */
export function followLeftScript({ tablePath, end, stop }: LeftScript): void {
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
  void end.then(() => {
    clearTimeout(timer);
    stop();
    if (toast === undefined) return;
    dismissToast(toast);
    notifyInfo(`The script for ${tableName} has ended.`);
  });
}
