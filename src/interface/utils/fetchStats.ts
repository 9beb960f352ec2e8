import type { ConsumedCapacity, FetchDataResult } from '../../shared/protocol/tables';

/** How many items the service read for a page, before filtering. */
export function scannedCountOf({ data }: Pick<FetchDataResult, 'data'>): number {
  return [data.ScannedCount, data.Count, data.Items?.length].find(Number.isFinite) ?? 0;
}

/** The capacity units that a page took. */
export function consumedCapacityOf({ data, stats }: Pick<FetchDataResult, 'data' | 'stats'>): number {
  if (Number.isFinite(stats.consumedCapacity) && stats.consumedCapacity > 0) return stats.consumedCapacity;
  // Requests that touch several tables answer with a list.
  const records: ConsumedCapacity[] = [data.ConsumedCapacity ?? []].flat();
  return records.map(unitsOf).reduce((sum, units) => sum + units, 0);
}

/** With at most two decimals. */
export function formatCapacity(units: number): string {
  return Number.isFinite(units) ? String(Math.round(units * 100) / 100) : '0';
}

function unitsOf({ CapacityUnits, ReadCapacityUnits }: ConsumedCapacity): number {
  return [CapacityUnits, ReadCapacityUnits].find(Number.isFinite) ?? 0;
}
