/**
 * Formats values and times for the charts. Missing or non-finite values become a dash without a
 * unit, and times are read in the local time zone.
 */
const DAY_MS = 86_400_000;

/** Short enough for the axis of a small chart. */
export function formatMetricValue(value: number | undefined, unit?: string): string {
  if (value === undefined || !Number.isFinite(value)) return '–';
  return `${shorten(value)}${unit === 'Milliseconds' ? ' ms' : ''}`;
}

function shorten(value: number): string {
  const size = Math.abs(value);
  if (size >= 1e9) return `${(value / 1e9).toFixed(1)}B`;
  if (size >= 1e6) return `${(value / 1e6).toFixed(1)}M`;
  if (size >= 10_000) return `${(value / 1000).toFixed(1)}k`;
  // About three digits are kept below 100, and `Number` drops trailing zeros: 12.04 becomes "12.0"
  // and then "12". From 100 up to 10,000 the value is rounded to a whole number.
  const decimals = size >= 100 ? 0 : size >= 10 ? 1 : 2;
  return String(Number(value.toFixed(decimals)));
}

/** The local time, with the day where the axis is longer than one. */
export function formatAxisTime(time: number, span: number): string {
  const { month, day, clock } = localTime(time);
  // A span of exactly 24 hours still shows the clock alone.
  return span > DAY_MS ? `${month}/${day} ${clock}` : clock;
}

export function formatPointTime(time: number): string {
  const { year, month, day, clock } = localTime(time);
  return `${year}-${month}-${day} ${clock}`;
}

function localTime(time: number) {
  const date = new Date(time);
  const two = (value: number) => String(value).padStart(2, '0');
  return {
    year: date.getFullYear(),
    month: two(date.getMonth() + 1),
    day: two(date.getDate()),
    clock: `${two(date.getHours())}:${two(date.getMinutes())}`,
  };
}
