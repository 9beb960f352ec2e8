import { useContext, useEffect, useRef, useState } from 'react';
import { parseTablePath } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';
import { platform } from '../../platform';
import type { ScriptOutcome } from '../../scripts';
import { useIsDialogOpen } from '../../state/dialogs';
import { notifyError } from '../../state/Notifications';
import { keyAttributeNames, type TabRecord, TabsContext } from '../../state/tabs';
import { useTypedText } from '../editor/useTypedText';
import { noticeUnseenWork } from '../noticeUnseenWork';
import { FIRST_SCRIPT, isTemplate } from './terminalScripts';
import { useScriptRunner } from './useScriptRunner';

export interface TerminalState {
  text: string;
  setText: (text: string) => void;
  /** Why the last run gave no rows. */
  error: string | undefined;
  isRunning: boolean;
  /** Does nothing while a script runs. */
  run: () => void;
  stop: () => void;
  /** What the last script returned, until another one does. */
  output: readonly Item[] | undefined;
  /** Whether it was made from what the tab shows now. */
  isCurrent: boolean;
}

interface TerminalResult {
  tablePath: string;
  /** What the tab showed then. It may be large, and must not stay for this. */
  source: WeakRef<NonNullable<TabRecord['data']>> | undefined;
  rows: readonly Item[];
}

/** By the keys of the tabs: the script stays when another table takes the place of everything else. */
const scripts = new Map<string, string>();
/** The last ones that ran. */
const ranScripts = new Map<string, string>();

/**
 * The user's own script for the items of a tab, which gets them without unsaved changes: putting an item back must not
 * save these. It lives on while nobody looks at it.
 */
export function useTerminal(tab: TabRecord, items: Iterable<Item>, isInView: boolean): TerminalState {
  const { key: tabKey, tablePath, schema, data, streamId, isStreaming } = tab;
  const { tableName } = parseTablePath(tablePath);
  const { dispatch } = useContext(TabsContext.storeContext);
  const [text, setText] = useState(() => scripts.get(tabKey) ?? FIRST_SCRIPT);
  // The keys that run the script may follow a change before it is drawn.
  const latestText = useRef(text);
  const [error, setError] = useState<string>();
  const [isRunning, setRunning] = useState(false);
  const [result, setResult] = useState<TerminalResult>();
  const runner = useScriptRunner(tablePath);
  useTypedText(!isTemplate(text) && text !== ranScripts.get(tabKey));
  const isReachable = !useIsDialogOpen() && isInView;
  useEffect(() => {
    if (!isRunning || isReachable) return;
    const dismissNotice = noticeUnseenWork(`The script for ${tableName}`, () => runner.stop());
    return () => void dismissNotice();
  }, [isRunning, isReachable, tableName, runner]);

  async function run(): Promise<void> {
    if (runner.isRunning) return;
    if (isStreaming && streamId) dispatch({ type: 'PAUSE_STREAM', streamId });
    setRunning(true);
    ranScripts.set(tabKey, latestText.current);
    const outcome = await runner.run({
      code: latestText.current,
      terminal: {
        tableName,
        keyNames: keyAttributeNames(schema),
        items: [...items],
        modulesAddress: platform.modulesAddress,
      },
    });
    setRunning(false);
    if (outcome.status === 'done' && outcome.rows) {
      setResult({ tablePath, source: data ? new WeakRef(data) : undefined, rows: outcome.rows });
    }
    const problem = problemOf(outcome);
    setError(problem?.text);
    if (problem) notifyError(problem.notice);
  }

  return {
    text,
    setText: changed => {
      latestText.current = changed;
      scripts.set(tabKey, changed);
      setText(changed);
    },
    error,
    isRunning,
    run: () => void run(),
    stop: () => runner.stop(),
    output: result?.tablePath === tablePath ? result.rows : undefined,
    isCurrent: result?.source?.deref() === (data ?? undefined),
  };
}

function problemOf(outcome: ScriptOutcome): { text: string; notice: string } | undefined {
  if (outcome.status === 'stopped') return undefined;
  if (outcome.status === 'done') {
    const text = 'Returned value is not an array.';
    return outcome.rows ? undefined : { text, notice: text };
  }
  const { text, hasMessage, wasPromise } = outcome;
  return { text, notice: wasPromise && !hasMessage ? 'Failed to execute' : text };
}
