/*
 * Estimates what a scan of a whole table costs and puts it into a sentence. The counts of the
 * table description are cleaned up first, then the cost per bytes and pages is added, and the
 * formatters round each figure to what is useful to read.
 */
import type { TableDescription } from '../../../../shared/protocol/tables';
import { countOf, formatCount } from '../../../../shared/text/countOf';
import { SCAN_PAGE_BYTES, type ScanCost, scanCostOf } from '../../../../shared/text/scanCost';

/** What reading a whole table would take. The service counts items and bytes only every few hours. */
export interface FullScanEstimate extends ScanCost {
  itemCount: number;
  tableSizeBytes: number;
  /** Worth a warning. */
  isLarge: boolean;
}

/** Every page is rounded up to whole read units, so small ones cost more. */
export function estimateFullScan(
  { ItemCount, TableSizeBytes }: TableDescription,
  itemsPerPage = Number.POSITIVE_INFINITY,
): FullScanEstimate {
  const itemCount = wholeNumber(ItemCount);
  const tableSizeBytes = wholeNumber(TableSizeBytes);
  // The limit per page sets a number of pages as well: 2500 items at 1000 per page make 3. Without
  // a limit the division gives 0, and the bytes alone count. Exactly 1000 items are not yet large.
  return {
    itemCount,
    tableSizeBytes,
    ...scanCostOf(tableSizeBytes, Math.ceil(itemCount / itemsPerPage)),
    isLarge: itemCount > 1000 || tableSizeBytes > 10 * SCAN_PAGE_BYTES,
  };
}

export function describeFullScan({ itemCount, tableSizeBytes, rcu, pages, estimatedMilliseconds }: FullScanEstimate) {
  const size = formatMegabytes(tableSizeBytes);
  const pageCount = countOf(pages, 'page');
  const duration = formatScanDuration(estimatedMilliseconds);
  return `Full scan: ~${formatCount(itemCount)} items, ~${size}, ≈ ${formatRcu(rcu)} RCU (eventually consistent), ≈ ${pageCount} (~${duration})`;
}

export function formatRcu(units: number): string {
  // Below 100 one decimal is kept: 12.34 becomes 12.3, and 5 stays 5.
  return units >= 100 ? formatCount(Math.round(units)) : String(Math.round(units * 10) / 10);
}

function formatMegabytes(bytes: number): string {
  const megabytes = bytes / SCAN_PAGE_BYTES;
  return `${megabytes.toFixed(megabytes >= 100 ? 0 : megabytes >= 10 ? 1 : 2)} MB`;
}

function formatScanDuration(milliseconds: number): string {
  if (milliseconds < 1000) return `${Math.round(milliseconds)} ms`;
  const seconds = milliseconds / 1000;
  if (seconds < 60) return `${seconds.toFixed(seconds >= 10 ? 0 : 1)} s`;
  // Minutes and rest come from the same rounded seconds: 119.6 s counts as 120 and gives "2 min",
  // not "1 min".
  const minutes = Math.floor(Math.round(seconds) / 60);
  const rest = Math.round(seconds) % 60;
  return rest === 0 ? `${minutes} min` : `${minutes} min ${rest} s`;
}

function wholeNumber(value: number | undefined): number {
  // A count that is absent, negative or not finite becomes 0, so no NaN reaches the sums.
  return value !== undefined && Number.isFinite(value) && value > 0 ? Math.round(value) : 0;
}
