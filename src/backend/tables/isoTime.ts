/** Nothing for a time that AWS left out, or that no calendar has. */
export function isoTime(time: Date | undefined): string | undefined {
  return time && !Number.isNaN(time.getTime()) ? time.toISOString() : undefined;
}
