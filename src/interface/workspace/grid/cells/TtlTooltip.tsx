/*
 * Turns a count of seconds since 1970 into UTC, local and relative wording, all worked out at
 * render.
 */
import { formatDistanceToNow } from 'date-fns/formatDistanceToNow';

/** A time in seconds since 1970, as people read it. */
export function TtlTooltip({ seconds }: { seconds: number }) {
  const time = new Date(seconds * 1000);
  // Beyond 8.64e12 seconds either way a Date is invalid, and formatDistanceToNow would throw on
  // it.
  if (Number.isNaN(time.getTime())) return <span>This is no time that a calendar knows.</span>;
  return (
    <div className="flex flex-col gap-1 text-bar tabular-nums">
      <span>UTC: {time.toUTCString()}</span>
      <span>Local: {time.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'long' })}</span>
      <span>Relative: {formatDistanceToNow(time, { addSuffix: true })}</span>
    </div>
  );
}
