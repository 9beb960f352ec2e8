/*
 * Shows what the last fetch read and offers to pause, resume, refetch or refresh on a timer.
 * Nearly everything is derived from the tab at each drawing: whether a fetch runs, whether its
 * results are complete, and from these whether the countdown may go on. Actions are dispatched to
 * the tabs' store or go through `useRefetch`, and their effect comes back as a changed tab.
 */
import Pause from 'lucide-react/icons/pause';
import RefreshCw from 'lucide-react/icons/refresh-cw';
import SlidersHorizontal from 'lucide-react/icons/sliders-horizontal';
import { memo, useContext } from 'react';
import { ItemOperationsContext } from '../../../state/operations';
import { getTabAutoRefresh, type TabRecord, TabsContext } from '../../../state/tabs';
import { IconButton, Popover } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { getFetchingOptions } from '../../../utils/fetchingOptions';
import { useRefetch } from '../../grid/useRefetch';
import { FetchingOptionsPopup } from '../fetchingOptions';
import { canReadOn, hasMoreItems } from '../hasMoreItems';
import { AutoRefreshToggle } from './AutoRefreshToggle';
import { FetchStatsBar } from './FetchStatsBar';
import { useAutoRefreshCountdown } from './useAutoRefreshCountdown';

interface FetchControlsProps {
  tab: TabRecord;
  /**
   * Shown only when the tab has items and the request didn't ask for a mere count.
   */
  rowCount: number;
  /** An open editor must not lose its item. */
  isEditing: boolean;
}

/** What was read, and the ways to read on or again. */
export function FetchControls({ tab, rowCount, isEditing }: FetchControlsProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  // The section stays mounted behind other tabs, so without this a tab out of sight would go on
  // refreshing.
  const isSelected = useStoreSelector(TabsContext, state => state.selectedTabKey === tab.key);
  // Compares by table and not by tab, so changes queued from another tab on the same table hold
  // the refresh up here too.
  const hasChanges = useStoreSelector(ItemOperationsContext, state =>
    state.enqueued.some(({ tablePath }) => tablePath === tab.tablePath),
  );
  // Read from storage at each drawing and not subscribed to: a changed interval arrives here with
  // the next drawing.
  const { autoRefreshInterval, initialStreamLimit } = getFetchingOptions();
  const { refetch, refetchAll } = useRefetch(tab);

  const { key, tablePath, isStreaming = false, lastParamsUsed, streamId, stats } = tab;
  // A stream may still run after its first page has ended the loading, so both flags are needed.
  const isFetching = tab.isDataLoading || isStreaming;
  // What was read stays when the next query fails.
  const read = tab.isDataLoading ? lastParamsUsed : (tab.rowsRequest ?? lastParamsUsed);
  // While pages still arrive, missing items are expected, so results count as incomplete only once
  // fetching has stopped.
  const isIncomplete = !isFetching && hasMoreItems(tab);
  const isAutoRefreshOn = getTabAutoRefresh(tab);
  // Unsaved changes are named first when both apply. The toggle puts the text into its tooltip, as
  // in "Auto-refresh paused: unsaved changes".
  const obstacle = hasChanges ? 'unsaved changes' : isIncomplete ? 'incomplete results' : undefined;
  // Besides the obstacle, the countdown pauses for reasons that get no text: a tab in the
  // background, no query so far, a running fetch or an open editor. The reset key joins tab and
  // table, so it also changes when the same tab turns to another table.
  const countdown = useAutoRefreshCountdown({
    isEnabled: isAutoRefreshOn,
    interval: autoRefreshInterval,
    resetKey: `${key}#${tablePath}`,
    isPaused: !isSelected || !lastParamsUsed || isFetching || isEditing || obstacle !== undefined,
    refetch,
  });
  // Names the tab by its key, so the stored option and the other tabs aren't addressed.
  const setAutoRefresh = (enabled: boolean) => dispatch({ type: 'SET_AUTO_REFRESH', enabled, tabKey: key });

  function pause(): void {
    dispatch({ type: 'PAUSE_STREAM', streamId });
    // Ending the stream lifts the pause that fetching puts on the countdown, so a refresh left on
    // could soon start the reading that the user has just stopped.
    if (isAutoRefreshOn) setAutoRefresh(false);
  }

  return (
    <div className="flex min-w-0 items-center gap-1">
      {/* At this end it moves nothing when it comes and goes. */}
      {isStreaming && <IconButton icon={Pause} label="Pause fetching" size="xs" onClick={pause} />}
      <FetchStatsBar
        // Until the first answer, they are those of the request before.
        stats={tab.isDataLoading ? undefined : stats}
        operation={read?.sql || read?.operationType === 'QUERY' ? 'query' : 'scan'}
        isStatement={read?.sql !== undefined}
        isFetching={isFetching}
        isIncomplete={isIncomplete}
        onResume={canReadOn(tab) ? () => dispatch({ type: 'RESUME_STREAM' }) : undefined}
        matchLimit={initialStreamLimit}
        rowCount={tab.data?.Items && tab.rowsRequest?.params?.Select !== 'COUNT' ? rowCount : undefined}
      />
      <AutoRefreshToggle
        isOn={isAutoRefreshOn}
        {...countdown}
        interval={autoRefreshInterval}
        obstacle={obstacle}
        onToggle={() => setAutoRefresh(!isAutoRefreshOn)}
      />
      <FetchingOptionsButton />
      <IconButton icon={RefreshCw} label="Refetch table data" tooltip="Refetch" size="xs" onClick={refetchAll} />
    </div>
  );
}

/**
 * Has no props, so the memo spares the popover from being drawn again with every second of the
 * countdown.
 */
const FetchingOptionsButton = memo(function FetchingOptionsButton() {
  return (
    <Popover aria-label="Fetching options" placement="top end" content={<FetchingOptionsPopup />}>
      <IconButton icon={SlidersHorizontal} label="Change fetching options" tooltip="Fetching options" size="xs" />
    </Popover>
  );
});
