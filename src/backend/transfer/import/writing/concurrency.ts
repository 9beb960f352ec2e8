import { connectionPool } from '../../../connections/clients/connectionPool';
import { BATCH_SIZE } from './RowBatch';

/** Rows to write at a time, whatever was asked for. */
export function clampImportConcurrency(concurrency: unknown): number {
  if (typeof concurrency !== 'number' || !Number.isFinite(concurrency)) return 100;
  return Math.min(500, Math.max(1, Math.floor(concurrency)));
}

export function batchesInFlight(concurrency: unknown): number {
  return Math.ceil(clampImportConcurrency(concurrency) / BATCH_SIZE);
}

/** For items that are written one by one. More than there are connections would fail for having waited too long. */
export function singleWritesInFlight(concurrency: unknown): number {
  return Math.min(clampImportConcurrency(concurrency), connectionPool.httpsAgent.maxSockets);
}
