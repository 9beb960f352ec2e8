/*
 * Ties the stream viewer together: `useStreamTail` supplies the stream's description and the
 * records, and this picks what to show for them. Loading, a failed description and a table without
 * a stream each replace the whole view. Otherwise records run from the tail through the filter
 * into the list, while the toolbar sends start, pause and clear back to the tail. The position and
 * the filter live here.
 */
import { useCallback, useMemo, useState } from 'react';
import type { StreamPosition } from '../../../shared/protocol/tableTools';
import { parseTablePath } from '../../../shared/text/tablePath';
import { EmptyState, PanelFrame, Spinner } from '../../ui';
import { FailureNotice } from '../parts/FailureNotice';
import { NoStream } from './NoStream';
import { StreamFilterRow } from './StreamFilterRow';
import { StreamRecordRow } from './StreamRecordRow';
import { StreamToolbar } from './StreamToolbar';
import { DEFAULT_STREAM_FILTER, filterStreamRecords } from './streamRecords';
import { type StreamTailState, useStreamTail } from './useStreamTail';

/** Shows the changes of a table's items as they happen. */
export function StreamViewer({ tablePath }: { tablePath: string }) {
  const { view, tail, describe, start, pause, clear } = useStreamTail(tablePath);
  // Read only when Start is pressed; choosing another position does not start anything by itself.
  const [position, setPosition] = useState<StreamPosition>('LATEST');
  const [filter, setFilter] = useState(DEFAULT_STREAM_FILTER);
  // Falls back to the whole path when no table name can be read from it.
  const tableName = parseTablePath(tablePath).tableName || tablePath;
  // Has to stay above the early returns, because React needs the same hooks in the same order on
  // each render. It filters again only for another array of records or another filter.
  const shown = useMemo(() => filterStreamRecords(tail.records, filter), [tail.records, filter]);

  if (view.status === 'loading') return <Spinner label={`Checking the stream configuration of ${tableName}…`} />;
  if (view.status === 'failed') {
    return <FailureNotice title="Could not describe the stream" error={view.error} onRetry={describe} />;
  }
  const { streamEnabled, streamViewType, streamLabel } = view.description;
  if (!streamEnabled) return <NoStream tableName={tableName} onCheck={describe} />;
  // An error does not hide the records received before it, but it does replace the waiting text.
  // An empty list caused by the filter gets its own message, so it is not taken for a quiet
  // stream.
  return (
    <div className="flex flex-col gap-3">
      <StreamToolbar
        tail={tail}
        position={position}
        onPosition={setPosition}
        onStart={() => void start(position)}
        onPause={pause}
        onClear={clear}
      />
      <StreamFilterRow
        filter={filter}
        onChange={setFilter}
        caption={[streamViewType, streamLabel].filter(Boolean).join(', ')}
      />
      {tail.error && (
        <FailureNotice
          title={tail.error.kind === 'access-denied' ? 'Access denied' : 'Stream error'}
          error={tail.error}
        />
      )}
      {tail.records.length === 0 && !tail.error && <Waiting status={tail.status} />}
      {tail.records.length > 0 && shown.length === 0 && (
        <EmptyState size="sm" title="No records match the current filter." />
      )}
      {shown.length > 0 && <RecordList records={shown} />}
    </div>
  );
}

function Waiting({ status }: Pick<StreamTailState, 'status'>) {
  if (status === 'live') {
    return (
      <div className="p-8 text-center">
        <Spinner label="Waiting for changes… write to the table to see records here." />
      </div>
    );
  }
  return (
    <EmptyState
      role="status"
      title="Press Start to tail the stream."
      description="LATEST shows only new changes; TRIM_HORIZON replays the retained 24 hours."
    />
  );
}

function RecordList({ records }: Pick<StreamTailState, 'records'>) {
  // Holds event ids, not positions, so an open row stays open when newer records push it down. The
  // set is lost when the list goes away, as it does after Clear or when the filter matches
  // nothing.
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  // Needs no dependencies because the updater is given the current set. The function therefore
  // stays the same, which lets the memoised rows skip redraws.
  const toggle = useCallback((eventId: string) => {
    setExpanded(known => {
      // A copy, since React ignores an update that returns the same set.
      const others = new Set(known);
      // `delete` tells whether the id was there: an open row is closed by it, and for a closed one
      // `add` puts the id in and returns the set.
      return others.delete(eventId) ? others : others.add(eventId);
    });
  }, []);
  return (
    <PanelFrame>
      <ul aria-label="Stream records" className="-mb-px">
        {records.map(record => (
          <StreamRecordRow
            key={record.eventId}
            record={record}
            expanded={expanded.has(record.eventId)}
            onToggle={toggle}
          />
        ))}
      </ul>
    </PanelFrame>
  );
}
