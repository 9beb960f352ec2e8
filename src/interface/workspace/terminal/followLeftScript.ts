import { parseTablePath } from '../../../shared/text/tablePath';
import type { ScriptOutcome } from '../../scripts';
import { notifyError, notifyInfo } from '../../state/Notifications';
import { noticeUnseenWork } from '../noticeUnseenWork';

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
  const work = `The script for ${parseTablePath(tablePath).tableName}`;
  const dismissNotice = noticeUnseenWork(work, stop);
  const result = await outcome;
  await end;
  stop();
  const wasTold = dismissNotice();
  if (result?.status === 'failed') {
    notifyError(`Some of its changes may have been made. ${result.text}`, `${work} failed`);
  } else if (wasTold) notifyInfo(`${work} has ended.`);
}
