/*
 * Draws the search field for keys, a checkbox for each event kind and the caption. It holds no
 * state: each change hands a whole new filter to `onChange`, and the owner passes it back.
 */
import Search from 'lucide-react/icons/search';
import { Badge, Checkbox, Input } from '../../ui';
import { STREAM_EVENT_KINDS, STREAM_EVENT_TONES, type StreamEventKind, type StreamFilter } from './streamRecords';

export interface StreamFilterRowProps {
  filter: StreamFilter;
  onChange: (filter: StreamFilter) => void;
  /** What the stream is like. */
  caption: string;
}

export function StreamFilterRow({ filter, onChange, caption }: StreamFilterRowProps) {
  const { keyText, eventTypes } = filter;
  function show(kind: StreamEventKind, isShown: boolean): void {
    // Taking the kind out first keeps it from being listed twice, which matters because
    // `filterStreamRecords` compares the length of this list with the number of kinds. Ticking
    // MODIFY again on INSERT and REMOVE gives INSERT, REMOVE, MODIFY; the order has no effect.
    const others = eventTypes.filter(type => type !== kind);
    onChange({ ...filter, eventTypes: isShown ? [...others, kind] : others });
  }
  return (
    <div className="flex flex-wrap items-center gap-3">
      <Input
        type="search"
        size="xs"
        icon={Search}
        aria-label="Filter by key"
        placeholder="Filter by key name or value"
        className="w-64"
        value={keyText}
        onChange={text => onChange({ ...filter, keyText: text })}
      />
      <div className="flex items-center gap-3">
        {STREAM_EVENT_KINDS.map(kind => (
          <Checkbox
            key={kind}
            aria-label={`Show ${kind}`}
            label={<Badge tone={STREAM_EVENT_TONES[kind]}>{kind}</Badge>}
            isSelected={eventTypes.includes(kind)}
            onChange={isShown => show(kind, isShown)}
          />
        ))}
      </div>
      <span className="ml-auto text-bar text-faint">{caption}</span>
    </div>
  );
}
