/*
 * Renders a heading with the state of the fetch and, below it, name and value pairs taken from the
 * stats. A pair whose value is undefined is left out, and without stats the list stays empty while
 * the heading still shows. An incomplete fetch also gets the sentence from stopReasonText, which
 * falls back to its default text when there are no stats.
 */
import { formatCapacity } from '../../../utils/fetchStats';
import { formatBytes } from '../../editor/text/formatBytes';
import type { FetchStatsBarProps } from './FetchStatsBar';
import { stopReasonText } from './stopReasonText';

/** Everything that is known about the last fetch. */
export function FetchDetails(props: FetchStatsBarProps) {
  const { stats, operation, isStatement, isFetching, isIncomplete, matchLimit } = props;
  // A running fetch reads "Fetching" even when isIncomplete is set as well.
  const status = isFetching ? 'Fetching' : isIncomplete ? 'Incomplete' : 'Completed';
  // Milliseconds become seconds with two decimals: 1500 shows as "1.50 s".
  const facts: [string, string | undefined][] = stats
    ? [
        ['Found', stats.items.toLocaleString()],
        ['Configured match limit', matchLimit?.toLocaleString()],
        ['Evaluated', isStatement ? undefined : stats.scannedCount.toLocaleString()],
        ['Pages', stats.pages.toLocaleString()],
        ['Read capacity', `${formatCapacity(stats.consumedCapacity)} RCU`],
        ['Data fetched', formatBytes(stats.bytes)],
        ['Fetch time', `${(stats.miliseconds / 1000).toFixed(2)} s`],
      ]
    : [];
  return (
    <div className="flex flex-col gap-2">
      <strong className="font-semibold text-normal">
        {status} {operation}
      </strong>
      {isIncomplete && <p>{stopReasonText(stats ?? {})} There may be more pages.</p>}
      <dl className="grid grid-cols-[auto_auto] gap-x-4 gap-y-1 tabular-nums">
        {facts.map(
          ([name, fact]) =>
            fact !== undefined && (
              <div key={name} className="contents">
                <dt>{name}</dt>
                <dd className="text-right text-normal">{fact}</dd>
              </div>
            ),
        )}
      </dl>
    </div>
  );
}
