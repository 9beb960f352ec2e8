/*
 * Shows the script editor with its buttons and the hints about what a script gets and what the
 * rows stand for. The script's text, its run and its outcome live in `terminal`; the hints and the
 * export also draw on the tab, the filters and the waiting changes. Format and Export take the
 * same path: the code is formatted first and only then handed on, to the editor or to the file.
 */
import Download from 'lucide-react/icons/download';
import Play from 'lucide-react/icons/play';
import Square from 'lucide-react/icons/square';
import { useContext } from 'react';
import { countOf } from '../../../shared/text/countOf';
import { parseTablePath } from '../../../shared/text/tablePath';
import { platform } from '../../platform';
import { notifyError } from '../../state/Notifications';
import { hasWaitingChanges, ItemOperationsContext } from '../../state/operations';
import { endpointOfProfile, type TabRecord, TabsContext } from '../../state/tabs';
import { useSaveResults } from '../../state/useSaveResults';
import { Button, CodeEditor, classNames, firstClick, NativeSelect, PanelFrame } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { formatJavaScript } from '../../utils/formatJavaScript';
import { hasMoreItems } from '../data/hasMoreItems';
import { executeShortcutLabel } from '../filters/executeShortcutLabel';
import { QueryStateContext } from '../query/state/QueryStateContext';
import { exportTerminalScript } from './exporting/exportTerminalScript';
import { TERMINAL_TEMPLATES } from './terminalScripts';
import type { TerminalState } from './useTerminal';

/**
 * `tab` feeds the hints and the export, `terminal` the script and its run. Both have to belong to
 * the same table, or the hints describe other items than the script gets.
 */
interface TerminalProps {
  tab: TabRecord;
  terminal: TerminalState;
}

/** Where the user writes a script that changes what the grid shows. */
export function Terminal({ tab, terminal }: TerminalProps) {
  // `error` is compared with undefined below, so even an empty message counts as a failure and
  // hides the hint about the rows.
  const { text, setText, error, isRunning, run, stop, output, isCurrent } = terminal;
  const { state: query } = useContext(QueryStateContext);
  const hasChanges = useStoreSelector(ItemOperationsContext, state => hasWaitingChanges(state, tab.tablePath));
  // The store and not its state: `program` reads the profiles at the moment of the export, so the
  // endpoint is the one known then.
  const tabs = useContext(TabsContext.storeContext);
  const { saveAsJS } = useSaveResults(platform.channelClient);

  function program(): string {
    // The profile is the first part of the path: `dev#eu-west-1#people` gives `dev`.
    const { profileName } = parseTablePath(tab.tablePath);
    // Throws when the filters make no request. `withFormatted` calls this inside its `try`, which
    // turns the error into a notification.
    return exportTerminalScript({ tab, query, endpoint: endpointOfProfile(tabs.getState(), profileName) }, text);
  }

  /** Does nothing with a text that has a mistake. */
  async function withFormatted(code: () => string, use: (formatted: string) => unknown): Promise<void> {
    // `code` comes as a function so that building the text happens in here as well. Passed as a
    // finished string, an error from the export would be thrown in the click handler, before this
    // `try` begins.
    try {
      // Awaiting `use` too brings a failed save to the same `catch`. When the formatting rejects,
      // `use` is not called, so the text in the editor stays as it was.
      await use(await formatJavaScript(code()));
    } catch (failure) {
      // The formatter rejects a text it cannot parse with an error of this name. Other failures,
      // such as a filter without a value, keep their own message.
      const isMistake = (failure as Error).name === 'SyntaxError';
      notifyError(isMistake ? 'The script has a syntax error. Correct it and try again.' : failure);
    }
  }

  // The hints are independent of each other: the ones about loaded items and unsaved changes can
  // stand beside an error, while the one about the rows needs an output, no run in progress and no
  // error.
  return (
    // Some rows stay in sight, however much stands above them.
    <section
      aria-label="Terminal"
      className="flex max-h-3/5 min-h-33 shrink-0 flex-col gap-2 border-line border-b px-2.5 py-2"
    >
      <PanelFrame className="h-50 min-h-20 resize-y">
        <CodeEditor
          aria-label="Terminal script"
          language="javascript"
          value={text}
          onChange={setText}
          onExecute={run}
          isExecuteDisabled={isRunning}
        />
      </PanelFrame>
      <div className="flex shrink-0 items-center gap-1.5">
        <NativeSelect
          aria-label="Load template"
          size="xs"
          className="shrink-0"
          options={TERMINAL_TEMPLATES}
          value=""
          onChange={value => {
            // The select is given an empty value at each render, so a choice acts as a command and
            // is not kept as a setting.
            const template = TERMINAL_TEMPLATES.find(entry => entry.value === value);
            // A template replaces the whole script. An entry without a text changes nothing.
            if (template?.text) setText(template.text);
          }}
        />
        {error !== undefined && (
          <strong title={error} className="min-w-0 truncate font-semibold text-bar text-bad">
            Error: {error}
          </strong>
        )}
        {hasMoreItems(tab) && (
          <span className="shrink-0 text-bar text-warn">
            Scripts get the {countOf(tab.data?.Items?.length ?? 0, 'loaded item')} only. There may be more.
          </span>
        )}
        {hasChanges && (
          <span className="min-w-0 truncate text-bar text-warn">
            Scripts get the items without your unsaved changes.
          </span>
        )}
        {output && !isRunning && error === undefined && (
          <span className={classNames('min-w-0 truncate text-bar', isCurrent ? 'text-soft' : 'text-warn')}>
            {isCurrent
              ? 'The rows are what the last finished run returned.'
              : 'The rows are what the last finished run returned. The items were read or changed since.'}
          </span>
        )}
        <span className="flex-1" />
        {isRunning && (
          // Most scripts end before anybody could read this.
          <span className="flex animate-[appear_1ms_300ms_both] items-center gap-1.5">
            <span role="status" className="text-bar text-soft">
              Running...
            </span>
            <Button size="xs" icon={Square} onClick={stop}>
              Stop
            </Button>
          </span>
        )}
        <Button size="xs" icon={Download} onClick={() => void withFormatted(program, saveAsJS)}>
          Export as
        </Button>
        <Button
          size="xs"
          variant="accent"
          icon={Play}
          title={`Run (${executeShortcutLabel()})`}
          aria-keyshortcuts="Meta+Enter Control+Enter"
          isLoading={isRunning}
          onClick={firstClick(run)}
        >
          Run
        </Button>
        <Button size="xs" onClick={() => void withFormatted(() => text, setText)}>
          Format
        </Button>
      </div>
    </section>
  );
}
