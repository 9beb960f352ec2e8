/*
 * Draws the controls for tailing and a summary of how it goes. The tail's status picks the button:
 * Pause while live, otherwise Start or Resume, which is disabled while starting. The toolbar
 * changes nothing itself; presses and the chosen position go to the callbacks, and the result
 * shows when a new `tail` comes in.
 */
import Pause from 'lucide-react/icons/pause';
import Play from 'lucide-react/icons/play';
import type { StreamPosition } from '../../../shared/protocol/tableTools';
import { countOf, formatCount } from '../../../shared/text/countOf';
import { Badge, Button, NativeSelect } from '../../ui';
import { formatRecordTime, MAX_RECORDS } from './streamRecords';
import type { StreamTailState } from './useStreamTail';

export interface StreamToolbarProps {
  tail: StreamTailState;
  /**
   * Can be changed only while the status is idle.
   */
  position: StreamPosition;
  onPosition: (position: StreamPosition) => void;
  onStart: () => void;
  onPause: () => void;
  onClear: () => void;
}

export function StreamToolbar({ tail, position, onPosition, onStart, onPause, onClear }: StreamToolbarProps) {
  const hasRecords = tail.records.length > 0;
  // Goes by the records on screen, not by whether tailing ran before: after Clear on a paused tail
  // the button says Start again.
  const startLabel = hasRecords ? 'Resume' : 'Start';
  return (
    <div className="flex flex-wrap items-center gap-2">
      {tail.status === 'live' ? (
        <Button size="xs" icon={Pause} aria-label="Pause tailing" onClick={onPause}>
          Pause
        </Button>
      ) : (
        <Button
          size="xs"
          variant="accent"
          icon={Play}
          aria-label={`${startLabel} tailing`}
          isDisabled={tail.status === 'starting'}
          onClick={onStart}
        >
          {tail.status === 'starting' ? 'Starting…' : startLabel}
        </Button>
      )}
      <span className="ml-2 text-soft">From</span>
      <NativeSelect
        aria-label="Stream position"
        size="xs"
        options={[
          { value: 'LATEST', label: 'LATEST (new changes only)' },
          { value: 'TRIM_HORIZON', label: 'TRIM_HORIZON (last 24h)' },
        ]}
        value={position}
        onChange={onPosition}
        isDisabled={tail.status !== 'idle'}
      />
      <Button size="xs" aria-label="Clear records" isDisabled={!hasRecords} onClick={onClear}>
        Clear
      </Button>
      <TailStatus tail={tail} />
    </div>
  );
}

function TailStatus({ tail: { status, records, shards, polledAt } }: { tail: StreamTailState }) {
  const isLive = status === 'live';
  // Closed shards stay out of the count: three shards of which one is closed count as 2.
  const openCount = shards.filter(({ open }) => open).length;
  // The cap is named once the list is full, from when on `mergeStreamRecords` drops the oldest
  // record for each new one. The poll time is left out until there has been a poll.
  const facts = [
    `${formatCount(records.length)}${records.length >= MAX_RECORDS ? ` (cap ${formatCount(MAX_RECORDS)})` : ''} records`,
    countOf(openCount, 'open shard'),
    ...(polledAt ? [`polled ${formatRecordTime(polledAt)}`] : []),
  ];
  return (
    <div className="ml-auto flex items-center gap-2 text-bar text-faint tabular-nums">
      <Badge dot tone={isLive ? 'success' : 'neutral'}>
        {isLive ? 'Live' : records.length > 0 ? 'Paused' : 'Idle'}
      </Badge>
      <span>{facts.join(', ')}</span>
    </div>
  );
}
