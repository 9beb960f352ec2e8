/*
 * Renders the buttons that start and pause the reading of a tab, along with the cost of a large
 * Scan. All of it is derived in each render from the tab and the query state: the predicted
 * operation picks the label and decides whether a cost is shown. Starting is left to onRun, and
 * pausing to what usePause returns.
 */
import Pause from 'lucide-react/icons/pause';
import Play from 'lucide-react/icons/play';
import type { FilteringType, TabRecord } from '../../../state/tabs';
import { Button } from '../../../ui';
import { getFetchingOptions } from '../../../utils/fetchingOptions';
import { checkFilterGroups } from '../../query/request/filterExpression';
import { estimateFullScan } from '../../query/run/fullScan';
import { predictOperation } from '../../query/run/predictOperation';
import type { QueryState } from '../../types';
import { executeShortcutLabel } from '../executeShortcutLabel';
import { ScanCostBadge, ScanCostHint } from './ScanCost';
import { usePause } from './usePause';

interface RunControlsProps {
  tab: TabRecord;
  state: QueryState;
  mode: FilteringType;
  isSelected: boolean;
  isBlocked: boolean;
  onRun: () => void;
}

/** Starts and pauses the reading of items, and says beforehand what a large Scan costs. */
export function RunControls({ tab, state, mode, isSelected, isBlocked, onRun }: RunControlsProps) {
  const pause = usePause(tab, isSelected);
  const operation = predictOperation(mode, state);
  // What is typed as a whole request names its own limit.
  const itemsPerPage = mode === 'SIMPLE' ? getFetchingOptions().paginationLimit : undefined;
  const estimate = tab.schema && estimateFullScan(tab.schema, itemsPerPage);
  // An operation predicted as QUERY or UNKNOWN shows no cost, nor does a tab without a schema, for
  // which there is no estimate.
  const cost = operation === 'SCAN' && estimate?.isLarge ? estimate : undefined;
  const groups = checkFilterGroups(state.filterExpressions);
  // Groups are checked for the simple mode only. The message both disables the button and replaces
  // its title.
  const problem = mode === 'SIMPLE' && !groups.balanced ? groups.message : undefined;
  // Loading without a stream counts as reading too, so Pause can stand beside the run button if
  // the tab has a stream id. While streaming, the run button is gone.
  const isReading = tab.isStreaming || tab.isDataLoading;

  return (
    <>
      {tab.streamId && isReading && (
        <Button size="xs" icon={Pause} onClick={pause}>
          Pause
        </Button>
      )}
      {!tab.isStreaming && (
        <Button
          id="query-or-scan"
          variant="accent"
          size="xs"
          icon={Play}
          isDisabled={isBlocked || problem !== undefined}
          title={problem ?? (mode === 'SIMPLE' ? 'Run' : `Execute (${executeShortcutLabel()})`)}
          aria-keyshortcuts={mode === 'SIMPLE' ? undefined : 'Meta+Enter Control+Enter'}
          onClick={onRun}
        >
          {mode === 'SIMPLE' ? LABELS[operation] : 'Execute'}
          {cost && <ScanCostBadge estimate={cost} />}
        </Button>
      )}
      {cost && <ScanCostHint estimate={cost} state={state} mode={mode} />}
    </>
  );
}

const LABELS = { QUERY: 'Query', SCAN: 'Scan', UNKNOWN: 'Execute' };
