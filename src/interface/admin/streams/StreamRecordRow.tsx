/*
 * Draws one stream record as a row that opens to its details. The closed row gives time, event,
 * keys and the end of the shard id; the details add the metadata, the images and, for MODIFY,
 * their differences. Whether a row is open is decided by the parent, which gets the event id back
 * on a click.
 */
import { memo } from 'react';
import type { StreamTailRecord } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { Badge, CodeBlock, classNames, PanelFrame, SectionLabel } from '../../ui';
import { StreamImageDiff } from './StreamImageDiff';
import { formatRecordTime, formatStreamKeys, STREAM_EVENT_TONES } from './streamRecords';

/**
 * Covers UNKNOWN too, with a transparent edge of the same width, so that its row lines up with the
 * others.
 */
const edges: Readonly<Record<StreamTailRecord['eventName'], string>> = {
  INSERT: 'border-l-good',
  MODIFY: 'border-l-accent',
  REMOVE: 'border-l-bad',
  UNKNOWN: 'border-l-transparent',
};

export interface StreamRecordRowProps {
  record: StreamTailRecord;
  expanded: boolean;
  /**
   * Gets the id so that one function can serve all rows. It should stay the same between renders,
   * or `memo` redraws every row whenever the list is drawn.
   */
  onToggle: (eventId: string) => void;
}

/** One change of an item, whose images show when it is opened. */
export const StreamRecordRow = memo(function StreamRecordRow({ record, expanded, onToggle }: StreamRecordRowProps) {
  const { eventId, eventName, at, shardId } = record;
  // A record without keys formats to empty text, which would leave the row without anything to
  // recognise it by.
  const keys = formatStreamKeys(record.keys) || '(no keys)';
  // The browser may skip layout and paint for rows out of view. It then assumes 33px, the 32px
  // button and its 1px border, until a row has been drawn; after that it remembers the real
  // height, so opened rows do not make the scrollbar jump.
  return (
    <li
      className={classNames(
        'border-line border-b border-l-3 [contain-intrinsic-size:auto_33px] [content-visibility:auto]',
        edges[eventName],
      )}
    >
      <button
        type="button"
        aria-expanded={expanded}
        onClick={() => onToggle(eventId)}
        className="flex h-8 w-full items-center gap-3 px-3 text-left hover:bg-hover"
      >
        <span className="shrink-0 text-faint tabular-nums">{formatRecordTime(at)}</span>
        <Badge tone={STREAM_EVENT_TONES[eventName]} className="w-18 justify-center">
          {eventName}
        </Badge>
        <span className="min-w-0 flex-1 truncate font-code text-bar" title={keys}>
          {keys}
        </span>
        <span className="shrink-0 font-code text-faint text-small" title={shardId}>
          {shardId.slice(-8)}
        </span>
      </button>
      {expanded && <RecordDetails record={record} />}
    </li>
  );
});

function RecordDetails({ record }: { record: StreamTailRecord }) {
  // The size is compared with undefined further down, so 0 bytes still shows, while an empty
  // sequence number or view type is left out.
  const { eventId, eventName, sequenceNumber, sizeBytes, streamViewType, keys, oldImage, newImage } = record;
  return (
    <div className="flex flex-col gap-3 bg-panel px-3 pt-2 pb-3">
      <p className="flex flex-wrap gap-x-4 text-faint text-small wrap-anywhere">
        <span>event {eventId}</span>
        {sequenceNumber && <span>seq {sequenceNumber}</span>}
        {sizeBytes !== undefined && <span>{sizeBytes} B</span>}
        {streamViewType && <span>{streamViewType}</span>}
      </p>
      {eventName === 'MODIFY' && <StreamImageDiff oldImage={oldImage} newImage={newImage} />}
      <div className="grid grid-cols-[repeat(auto-fit,minmax(260px,1fr))] gap-3">
        <Image title="Keys" item={keys} />
        {oldImage && <Image title="Old image" item={oldImage} />}
        {newImage && <Image title="New image" item={newImage} />}
      </div>
    </div>
  );
}

/**
 * The height is limited, so a large item scrolls inside its own panel instead of pushing the next
 * records far down.
 */
function Image({ title, item }: { title: string; item: Item }) {
  return (
    <section aria-label={title} className="min-w-0">
      <SectionLabel>{title}</SectionLabel>
      <PanelFrame className="mt-1 max-h-64 overflow-y-auto bg-ground">
        <CodeBlock>{JSON.stringify(item, null, 2)}</CodeBlock>
      </PanelFrame>
    </section>
  );
}
