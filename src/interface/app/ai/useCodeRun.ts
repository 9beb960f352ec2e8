/*
 * Wraps the script runner for the tab with generated code, and keeps its running state and last
 * error for display.
 */
import { useState } from 'react';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { useScriptRunner } from '../../workspace';

/** Runs generated code for one table, where it reaches the database and nothing else. */
export function useCodeRun(tablePath: string) {
  const [isRunning, setRunning] = useState(false);
  const [error, setError] = useState('');
  const runner = useScriptRunner(tablePath);

  async function run(code: string): Promise<void> {
    // A second run is ignored, not queued.
    if (runner.isRunning) return;
    setRunning(true);
    setError('');
    const outcome = await runner.run({ code });
    setRunning(false);
    if (outcome.status === 'failed') {
      setError(outcome.text);
      // The error is told twice: it stays in the tab until the next run, and a notification
      // reports it as well.
      notifyError(outcome.text, 'Code run failed!');
    } else if (outcome.status === 'done' && outcome.wasPromise) {
      // Code that gave no promise, or a run that ended in another way, finishes without a notice.
      notifySuccess('Done!');
    }
  }

  return { isRunning, error, run, stop: () => runner.stop() };
}
