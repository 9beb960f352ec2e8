/*
 * Shows the stored query history and replays a pressed entry in the given tab. The list is read
 * when the panel mounts and again when the requestKey of the tab changes, and it is replaced only
 * if a newer entry has come. That keeps the entry objects the same between reads, which the mark
 * on the chosen row depends on.
 */
import { memo, useState } from 'react';
import { tablePathText } from '../../../shared/text/tablePath';
import { type TabRecord, useTabWithoutRows } from '../../state/tabs';
import { classNames, EmptyState, Tooltip, TooltipTrigger } from '../../ui';
import { useMinutes } from '../../utils/useMinutes';
import { type QueryHistoryEntry, readQueryHistory, useQueryReplay } from '../../workspace';
import { rowLook, selectedLook } from '../sidebar/rows/rowParts';
import { historyAge, historyDetails, historyPrefix } from './historyTexts';

/** The queries that were run, the newest first, to run them again. Running one from here moves nothing. */
export function QueryHistoryPanel({ tab }: { tab: TabRecord }) {
  // The memo on History compares the tab by reference, so a redraw of this panel passes through
  // only when the hook returns another object.
  return <History tab={useTabWithoutRows(tab)} />;
}

const History = memo(function History({ tab }: { tab: TabRecord }) {
  const { requestKey } = tab;
  // The key and the list share one state, so that the list always belongs to the key it was read
  // for.
  const [read, setRead] = useState(() => ({ requestKey, history: readQueryHistory() }));
  // Setting state while rendering makes React render again at once, before the old list is shown.
  // The second pass finds equal keys, which ends the loop.
  if (read.requestKey !== requestKey) setRead({ requestKey, history: latestHistory(read.history) });
  const { history } = read;
  // Each entry says how long ago it ran.
  useMinutes();
  // Holds the entry itself, not its index or text: of two equal queries only the pressed one is
  // marked.
  const [selected, setSelected] = useState<QueryHistoryEntry>();
  const replay = useQueryReplay(tab);

  return (
    <section aria-label="Query history" className="flex min-h-0 flex-1 flex-col overflow-y-auto p-1.5">
      {history.length === 0 && (
        <EmptyState
          size="sm"
          title="No history yet"
          description="Queries, and Scans with a filter, will appear here as you execute them"
        />
      )}
      {history.map((entry, index) => (
        <HistoryRow
          // biome-ignore lint/suspicious/noArrayIndexKey: equal queries may stand in the list
          key={index}
          entry={entry}
          isSelected={entry === selected}
          onPress={() => {
            setSelected(entry);
            replay(entry);
          }}
        />
      ))}
    </section>
  );
});

/** The same list as long as nothing new has run: the chosen entry is one of it. */
function latestHistory(known: QueryHistoryEntry[]): QueryHistoryEntry[] {
  const latest = readQueryHistory();
  // The newest entry decides: if both lists start with the same createdAt, the known array is
  // returned. Two empty lists compare undefined with undefined and count as the same.
  return latest[0]?.createdAt === known[0]?.createdAt ? known : latest;
}

interface HistoryRowProps {
  entry: QueryHistoryEntry;
  isSelected: boolean;
  onPress: () => void;
}

function HistoryRow({ entry, isSelected, onPress }: HistoryRowProps) {
  const prefix = historyPrefix(entry);
  return (
    <Tooltip
      placement="right"
      title={prefix.trimEnd()}
      description={
        <span className="line-clamp-24 whitespace-pre-wrap font-code text-small">{historyDetails(entry)}</span>
      }
    >
      <TooltipTrigger
        aria-pressed={isSelected}
        onPress={onPress}
        className={classNames(
          rowLook,
          'relative w-full shrink-0 flex-col items-start! gap-0.5 px-2.5 py-1.5 text-left text-bar',
          isSelected && selectedLook,
        )}
      >
        <span className="w-full wrap-anywhere">
          <span className="text-faint">{prefix}</span>
          {tablePathText(entry.tablePath)}
        </span>
        <span className="text-faint text-small">{historyAge(entry)}</span>
      </TooltipTrigger>
    </Tooltip>
  );
}
