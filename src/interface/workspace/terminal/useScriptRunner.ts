import { useContext, useEffect, useMemo } from 'react';
import { type Script, type ScriptOutcome, ScriptRunner } from '../../scripts';
import { refetchTables, TabsContext } from '../../state/tabs';
import { followLeftScript } from './followLeftScript';
import { ScriptChanges } from './ScriptChanges';

/** Runs scripts for a table, also to their end when their place is gone. All tabs then show what they have changed. */
export function useScriptRunner(tablePath: string): Pick<ScriptRunner, 'isRunning' | 'run' | 'stop'> {
  const tabs = useContext(TabsContext.storeContext);
  const runner = useMemo(() => {
    const changes = new ScriptChanges(tablePath, tablePaths => refetchTables(tabs, tablePaths));
    const scripts = new ScriptRunner(tablePath, changes.send);
    return {
      get isRunning() {
        return scripts.isRunning;
      },
      run: (script: Script): Promise<ScriptOutcome> => changes.follow(scripts.run(script)),
      stop: () => scripts.stop(),
      leave: () => followLeftScript({ tablePath, end: changes.untilOver(), stop: () => scripts.stop() }),
    };
  }, [tablePath, tabs]);
  useEffect(() => () => runner.leave(), [runner]);
  return runner;
}
