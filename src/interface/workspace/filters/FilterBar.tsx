/*
 * Draws the bar in which a tab's query is written in one of three modes, and joins it to the hooks
 * that run the query. The filters come from QueryStateContext, while the mode and the PartiQL
 * result are kept on the tab. One `run` serves the simple filters, both editors, the run controls
 * and the UI/QUERY command. From there a query can take two detours: a batch of statements goes to
 * useStatementBatch and waits in a confirmation dialog, and a query with parameters waits in
 * `pending` until the second dialog calls `finish`.
 */
import SquareTerminal from 'lucide-react/icons/square-terminal';
import { memo, useCallback, useContext } from 'react';
import { parseTablePath } from '../../../shared/text/tablePath';
import { type TabRecord, TabsContext, useTabWithoutRows } from '../../state/tabs';
import { IconButton } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { useCommand } from '../../utils/useCommand';
import { QueryStateContext } from '../query/state/QueryStateContext';
import { PartiqlBatchConfirm } from './batch/PartiqlBatchConfirm';
import { PartiqlResultPanel } from './batch/PartiqlResultPanel';
import { useStatementBatch } from './batch/useStatementBatch';
import { AdvancedFilter } from './editors/AdvancedFilter';
import { PartiqlEditor } from './editors/PartiqlEditor';
import { FavoriteButton } from './FavoriteButton';
import { ModeSwitch } from './ModeSwitch';
import { QueryTour } from './QueryTour';
import { QueryParametersModal } from './running/QueryParametersModal';
import { RunControls } from './running/RunControls';
import { useQueryRun } from './running/useQueryRun';
import { useTabQuery } from './running/useTabQuery';
import { useTypedQueries } from './running/useTypedQueries';
import { SimpleFilters } from './simple/SimpleFilters';
import { useKnownNames } from './simple/useKnownNames';
import { SnippetButton } from './snippet/SnippetButton';

interface FilterBarProps {
  tab: TabRecord;
  /** Whether the user sees the bar; hidden it still runs the query that a tab opens with. */
  isShown: boolean;
  /**
   * Counts as false when left out, so a click on the terminal button then asks for `true`.
   */
  isTerminalVisible?: boolean;
  /** Without it the bar has no button for the terminal. */
  onTerminalToggle?: (isVisible: boolean) => void;
}

/** Asks the table for items, in one of three ways. */
export function FilterBar({ tab, ...rest }: FilterBarProps) {
  // memo compares props by identity, so FilterControls is spared a redraw only while
  // useTabWithoutRows returns the same object. Anything passed along in `rest` has to be stable
  // too, `onTerminalToggle` above all.
  return <FilterControls {...rest} tab={useTabWithoutRows(tab)} />;
}

/** Drawing them takes about as long as the rows of a page, of which many may come in a second. */
const FilterControls = memo(function FilterControls({
  tab,
  isShown,
  isTerminalVisible = false,
  onTerminalToggle,
}: FilterBarProps) {
  const { dispatch: dispatchTabs } = useContext(TabsContext.storeContext);
  // The selector yields a boolean, which changes only when this tab gains or loses the selection.
  const isSelected = useStoreSelector(TabsContext, state => state.selectedTabKey === tab.key);
  const { state } = useContext(QueryStateContext);
  const mode = tab.filteringType ?? 'SIMPLE';
  // Has to come before useQueryRun, which takes its `isRunning` and its `confirm`: statements
  // handed to `confirm` open the dialog below instead of running at once.
  const batch = useStatementBatch(tab);
  const { isBlocked, run, start, pending, finish } = useQueryRun({
    tab,
    state,
    mode,
    isBatchRunning: batch.isRunning,
    onStatementBatch: batch.confirm,
  });
  // This hook and the ones after it stand above the early return because React needs the same
  // hooks in the same order at every render. They therefore also work while the bar draws nothing
  // or `isShown` is false.
  const knownNames = useKnownNames(tab);
  useTabQuery(tab, start);
  useTypedQueries(tab.key);
  // Every mounted bar listens for this command, and the check lets only the bar of the selected
  // tab run its query.
  useCommand('UI/QUERY', () => isSelected && run());

  // Hands over the wanted state rather than a bare signal: with the terminal visible, a click
  // calls `onTerminalToggle(false)`.
  const toggleTerminal = useCallback(
    () => onTerminalToggle?.(!isTerminalVisible),
    [onTerminalToggle, isTerminalVisible],
  );

  // The filters are on their way to this table: drawn now, the bar would be drawn twice.
  if (state.tablePath !== tab.tablePath) return null;
  // Both dialogs are present in every mode and open through state: one while `batch.statements`
  // has entries, the other while `pending` is set. Closing them clears nothing here but calls
  // `batch.cancel`, or `finish` without values. Dismissing the result panel dispatches
  // SET_PARTIQL_RESULT without a `result`.
  return (
    <section aria-label="Filters" className="@container flex flex-col gap-2 border-line border-b px-2.5 py-2">
      <div className="flex flex-wrap items-start gap-x-3 gap-y-2">
        <ModeSwitch tabKey={tab.key} mode={mode} />
        {mode === 'SIMPLE' && <SimpleFilters tab={tab} state={state} knownNames={knownNames} onRun={run} />}
        <div className="ml-auto flex shrink-0 items-center gap-1.5">
          <RunControls tab={tab} state={state} mode={mode} isSelected={isSelected} isBlocked={isBlocked} onRun={run} />
          {onTerminalToggle && (
            <IconButton
              id="terminal-button"
              icon={SquareTerminal}
              label="Terminal"
              size="xs"
              isPressed={isTerminalVisible}
              onClick={toggleTerminal}
            />
          )}
          <SnippetButton tab={tab} state={state} />
          <FavoriteButton tablePath={tab.tablePath} state={state} mode={mode} isSelected={isSelected && isShown} />
        </div>
      </div>
      {mode === 'QUERY' && <AdvancedFilter onExecute={run} />}
      {mode === 'SQL' && <PartiqlEditor onExecute={run} isExecuteDisabled={isBlocked} />}
      {mode === 'SQL' && tab.partiqlResult && (
        <PartiqlResultPanel
          result={tab.partiqlResult}
          onDismiss={() => dispatchTabs({ type: 'SET_PARTIQL_RESULT', tabKey: tab.key })}
        />
      )}
      <PartiqlBatchConfirm
        isVisible={batch.statements.length > 0}
        statements={batch.statements}
        tableName={parseTablePath(tab.tablePath).tableName}
        isRunning={batch.isRunning}
        onClose={batch.cancel}
        onConfirm={batch.runPartiqlBatch}
      />
      {isShown && <QueryTour isReading={Boolean(tab.isDataLoading || tab.isStreaming || tab.initialFiltersValue)} />}
      <QueryParametersModal
        isVisible={pending !== undefined}
        parameters={pending?.parameters ?? []}
        lastUsedValues={pending?.lastValues ?? {}}
        queryName={pending?.name}
        onRun={finish}
        onClose={() => finish()}
      />
    </section>
  );
});
