import { useContext, useEffect, useMemo } from 'react';
import { type Script, type ScriptOutcome, ScriptRunner } from '../../scripts';
import { ItemOperationsContext } from '../../state/operations';
import { refetchTables, TabsContext } from '../../state/tabs';
import { isBeingUpdated } from '../bulk/followLeftUpdates';
import { followLeftScript } from './followLeftScript';
import { ScriptChanges } from './ScriptChanges';

const STILL_SAVING: ScriptOutcome = {
  status: 'failed',
  text: 'Changes of this table were being saved, so the script did not run. Run it when that is done.',
  hasMessage: true,
  wasPromise: false,
};

/** Runs scripts for a table, also to their end when their place is gone. All tabs then show what they have changed. */
export function useScriptRunner(tablePath: string): Pick<ScriptRunner, 'isRunning' | 'run' | 'stop'> {
  const tabs = useContext(TabsContext.storeContext);
  const queue = useContext(ItemOperationsContext.storeContext);
  const runner = useMemo(() => {
    const changes = new ScriptChanges(tablePath, tablePaths => refetchTables(tabs, tablePaths));
    const scripts = new ScriptRunner(tablePath, changes.send);
    let latest: Promise<ScriptOutcome> | undefined;
    let isLeft = false;
    return {
      get isRunning() {
        return scripts.isRunning;
      },
      async run(script: Script): Promise<ScriptOutcome> {
        // It would read old items, and write them back over the new ones.
        const isSaving = queue.getState().enqueued.some(write => write.isLoading && write.tablePath === tablePath);
        if (isSaving || isBeingUpdated(tablePath)) return STILL_SAVING;
        latest = changes.follow(scripts.run(script));
        const outcome = await latest;
        // The user hears of it in another way when its place is gone.
        return isLeft ? new Promise<never>(() => {}) : outcome;
      },
      stop: () => scripts.stop(),
      enter(): void {
        isLeft = false;
      },
      leave(): void {
        isLeft = true;
        const outcome = scripts.isRunning ? latest : undefined;
        void followLeftScript({ tablePath, outcome, end: changes.untilOver(), stop: () => scripts.stop() });
      },
    };
  }, [tablePath, tabs, queue]);
  useEffect(() => {
    runner.enter();
    return () => runner.leave();
  }, [runner]);
  return runner;
}
