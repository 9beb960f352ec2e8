import { isRecord, readStoredJson } from '../utils/storedJson';

/** A saved query of one table. */
export interface Favorite {
  id: string;
  name: string;
  /** The state of the filter bar when it was saved. */
  params: Record<string, unknown>;
}

/** The query that a table opens with; without an id there is none. */
export function readDefaultQuery(tablePath: string): Partial<Favorite> {
  const stored = readStoredJson(`DEFAULT_${tablePath}`, `Ignoring a corrupted default query for ${tablePath}`);
  return isRecord(stored) ? stored : {};
}
