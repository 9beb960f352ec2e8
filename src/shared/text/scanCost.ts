const READ_UNIT_BYTES = 4096;
export const SCAN_PAGE_BYTES = 1_048_576;
const MILLISECONDS_PER_PAGE = 150;

export interface ScanCost {
  /** Read capacity units of an eventually consistent read. */
  rcu: number;
  pages: number;
  estimatedMilliseconds: number;
}

/** What reading all of a table or an index costs, roughly. */
export function scanCostOf(bytes: number, leastPages = 1): ScanCost {
  const fullPages = Math.max(1, Math.ceil(bytes / SCAN_PAGE_BYTES));
  const pages = Math.max(fullPages, leastPages);
  const units = Math.ceil(bytes / READ_UNIT_BYTES);
  return {
    rcu: (pages > fullPages ? pages * Math.ceil(units / pages) : units) / 2,
    pages,
    estimatedMilliseconds: pages * MILLISECONDS_PER_PAGE,
  };
}
