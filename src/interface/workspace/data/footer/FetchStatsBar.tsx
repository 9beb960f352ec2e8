import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { countOf, formatCount } from '../../../../shared/text/countOf';
import type { TabFetchStats } from '../../../state/tabs';
import { Button, HintPopover, renderIcon } from '../../../ui';
import { formatCapacity } from '../../../utils/fetchStats';
import { FetchDetails } from './FetchDetails';

export interface FetchStatsBarProps {
  stats: TabFetchStats | undefined;
  operation: 'query' | 'scan';
  /** Nobody tells how many items a statement has looked at. */
  isStatement?: boolean | undefined;
  isFetching: boolean;
  /** There are more rows, and nothing is reading them. */
  isIncomplete: boolean;
  /** Absent when nothing is known of how to read on. */
  onResume?: (() => void) | undefined;
  matchLimit?: number | undefined;
  /** How many of the items there are now: some may have been deleted or added since. */
  rowCount?: number | undefined;
}

/** Half a number would be a wrong one: it is there whole or not at all. */
const countLook = 'truncate @max-[420px]:hidden';

/** How much was read, and whether that was all. */
export function FetchStatsBar(props: FetchStatsBarProps) {
  const { stats, isFetching, isIncomplete, onResume, rowCount } = props;
  const found = formatCount(stats?.items ?? 0);
  const hasChanged = rowCount !== undefined && rowCount !== stats?.items;
  const now = hasChanged ? `, now ${countOf(rowCount, 'row')}` : '';
  return (
    <div className="flex min-w-0 items-center gap-2 whitespace-nowrap text-bar text-soft tabular-nums">
      {isFetching && (
        <span className={countLook}>
          <Word>Fetching, </Word>
          {found}
          <Word> found</Word>
        </span>
      )}
      {!isFetching && isIncomplete && (
        <span className="flex min-w-0 items-center gap-1 text-warn @max-[500px]:hidden">
          {renderIcon(TriangleAlert, 'size-3.5')}
          <span className="truncate">
            <span className="@max-[760px]:hidden">Incomplete, </span>
            {found}
            <Word> found</Word>
            {now}
          </span>
        </span>
      )}
      {!isFetching && !isIncomplete && (
        <span className={countLook}>
          <Word>Fetched </Word>
          {found}
          {now}
          <Word>{stats?.consumedCapacity ? `, ${formatCapacity(stats.consumedCapacity)} RCU` : ''}</Word>
        </span>
      )}
      {isIncomplete && onResume && (
        <Button variant="link" size="xs" aria-label="Resume fetching" onClick={onResume}>
          Resume
        </Button>
      )}
      <HintPopover aria-label="Fetching details" content={<FetchDetails {...props} />}>
        <Button variant="link" size="xs" className="@max-[360px]:hidden">
          Details
        </Button>
      </HintPopover>
    </div>
  );
}

/** Leaves the number alone where there is little room. */
function Word({ children }: { children: string }) {
  return <span className="@max-[540px]:hidden">{children}</span>;
}
