import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { formatCount } from '../../../../shared/text/countOf';
import type { TabFetchStats } from '../../../state/tabs';
import { Button, HintPopover, renderIcon } from '../../../ui';
import { formatCapacity } from '../../../utils/fetchStats';
import { FetchDetails } from './FetchDetails';

export interface FetchStatsBarProps {
  stats: TabFetchStats | undefined;
  operation: 'query' | 'scan';
  isFetching: boolean;
  /** There are more rows, and nothing is reading them. */
  isIncomplete: boolean;
  /** Absent when nothing is known of how to read on. */
  onResume?: (() => void) | undefined;
  matchLimit?: number | undefined;
}

/** How much was read, and whether that was all. */
export function FetchStatsBar(props: FetchStatsBarProps) {
  const { stats, isFetching, isIncomplete, onResume } = props;
  const found = formatCount(stats?.items ?? 0);
  return (
    <div className="flex min-w-0 items-center gap-2 whitespace-nowrap text-bar text-soft tabular-nums">
      {isFetching && <span className="truncate">Fetching, {found} found</span>}
      {!isFetching && isIncomplete && (
        <span className="flex min-w-0 items-center gap-1 text-warn @max-[520px]:hidden">
          {renderIcon(TriangleAlert, 'size-3.5')}
          <span className="truncate">
            <span className="@max-[640px]:hidden">Incomplete, </span>
            {found} found
          </span>
        </span>
      )}
      {!isFetching && !isIncomplete && (
        <span className="truncate">
          Fetched {found}
          {stats?.consumedCapacity ? `, ${formatCapacity(stats.consumedCapacity)} RCU` : ''}
        </span>
      )}
      {isIncomplete && onResume && (
        <Button variant="link" size="xs" aria-label="Resume fetching" onClick={onResume}>
          Resume
        </Button>
      )}
      <HintPopover aria-label="Fetching details" content={<FetchDetails {...props} />}>
        <Button variant="link" size="xs">
          Details
        </Button>
      </HintPopover>
    </div>
  );
}
