/*
 * Words the cost of reading everything, from the figures that `scanCostOf` derives from the bytes.
 * The item count is shown but does not enter the cost.
 */
import { countOf } from '../../../shared/text/countOf';
import { SCAN_PAGE_BYTES, scanCostOf } from '../../../shared/text/scanCost';

/**
 * The fixed locale keeps the commas the same on every machine.
 */
const grouped = (value: number) => value.toLocaleString('en-US');

/** What reading all of a table or an index costs, roughly. The label says which. */
export function fullScanCostNote(items: number, bytes: number, label: string): string {
  const { rcu, pages, estimatedMilliseconds } = scanCostOf(bytes);
  // `Number` drops a trailing ".0": 12.04 becomes "12", 0.5 stays "0.5".
  const unitText = rcu >= 100 ? grouped(Math.round(rcu)) : String(Number(rcu.toFixed(1)));
  return (
    `Full scan of ${label}: ~${grouped(items)} items, ~${sizeText(bytes)}, ≈ ${unitText} RCU (eventually consistent), ` +
    `≈ ${countOf(pages, 'page')} of 1 MB (~${durationText(estimatedMilliseconds)}). ` +
    'A FilterExpression is applied after the read and does not reduce consumed capacity.'
  );
}

/**
 * The larger the size, the fewer the decimals: "799 MB", "5.00 MB". Below 0.01 MB it changes to
 * KB, so 2,048 bytes read "2 KB".
 */
function sizeText(bytes: number): string {
  const megabytes = bytes / SCAN_PAGE_BYTES;
  if (megabytes >= 100) return `${Math.round(megabytes)} MB`;
  if (megabytes >= 10) return `${megabytes.toFixed(1)} MB`;
  return megabytes >= 0.01 ? `${megabytes.toFixed(2)} MB` : `${Math.round(bytes / 1024)} KB`;
}

function durationText(milliseconds: number): string {
  if (milliseconds < 1_000) return `${Math.round(milliseconds)} ms`;
  const seconds = milliseconds / 1_000;
  if (seconds < 10) return `${seconds.toFixed(1)} s`;
  // Rounded before the split into minutes, so 59.6 s become "1 min" and not "60 s".
  const whole = Math.round(seconds);
  if (whole < 60) return `${whole} s`;
  const rest = whole % 60;
  return `${Math.floor(whole / 60)} min${rest > 0 ? ` ${rest} s` : ''}`;
}
