/*
 * Holds the rules for stream records: which kinds there are, how new records join the list, which
 * ones a filter lets through, and how keys and times are written. The functions leave their
 * arguments unchanged and keep no state.
 */
import type { StreamTailRecord } from '../../../shared/protocol/tableTools';
import { displayValue, type Item } from '../../../shared/values';
import type { Tone } from '../../ui';

export const MAX_RECORDS = 2_000;

export const STREAM_EVENT_KINDS = ['INSERT', 'MODIFY', 'REMOVE'] as const;
export type StreamEventKind = (typeof STREAM_EVENT_KINDS)[number];

export const STREAM_EVENT_TONES: Readonly<Record<StreamTailRecord['eventName'], Tone>> = {
  INSERT: 'success',
  MODIFY: 'info',
  REMOVE: 'danger',
  UNKNOWN: 'neutral',
};

export interface StreamFilter {
  keyText: string;
  eventTypes: readonly StreamEventKind[];
}

export const DEFAULT_STREAM_FILTER: StreamFilter = { keyText: '', eventTypes: STREAM_EVENT_KINDS };

/** Searches the keys only. A record of an unknown kind shows while every kind does. */
export function filterStreamRecords(records: readonly StreamTailRecord[], { keyText, eventTypes }: StreamFilter) {
  // Blank text matches every record, so then only the kinds decide.
  const text = keyText.trim().toLowerCase();
  // UNKNOWN has no checkbox, so it depends on all three being ticked; unticking REMOVE hides
  // unknown records as well.
  const kinds: readonly string[] =
    eventTypes.length === STREAM_EVENT_KINDS.length ? [...eventTypes, 'UNKNOWN'] : eventTypes;
  return records.filter(
    ({ eventName, keys }) => kinds.includes(eventName) && formatStreamKeys(keys).toLowerCase().includes(text),
  );
}

/** Puts what came now before what was there, the last first, and each record once. The oldest ones go. */
export function mergeStreamRecords(
  records: readonly StreamTailRecord[],
  received: readonly StreamTailRecord[],
): readonly StreamTailRecord[] {
  const known = new Set(records.map(({ eventId }) => eventId));
  // `add` returns the set, which is truthy, so an id that comes twice in `received` passes only
  // once.
  const added = received.filter(({ eventId }) => !known.has(eventId) && known.add(eventId));
  // Expects `received` oldest first: [b, a] with b, c, d received becomes [d, c, b, a]. With
  // nothing new the same array is returned, so work memoised on it is not repeated.
  return added.length > 0 ? [...added.reverse(), ...records].slice(0, MAX_RECORDS) : records;
}

/**
 * Both the row and the key filter use this text, so a search can match a key's name, its value or
 * "name=value".
 */
export function formatStreamKeys(keys: Item): string {
  return Object.entries(keys)
    .map(([name, value]) => `${name}=${displayValue(value)}`)
    .join(', ');
}

/** The local time of day. */
export function formatRecordTime(time = ''): string {
  const date = new Date(time);
  // Text that is no date is shown as it came, instead of as NaN parts.
  if (Number.isNaN(date.getTime())) return time;
  return [date.getHours(), date.getMinutes(), date.getSeconds()].map(part => String(part).padStart(2, '0')).join(':');
}
