import type { FilteringType } from '../../../state/tabs';
import { readStoredJson, storeIfPossible } from '../../../utils/storedJson';
import type { FilterExpression, QueryIndex } from '../../types';

const STORAGE_KEY = 'sorvantaHistory';
const MAX_ENTRIES = 99;

/** A query that was run. It has one of `sorvantaParams`, `query` and `sqlQuery`. */
export interface QueryHistoryEntry {
  tablePath: string;
  /** The rows of the simple filters. */
  sorvantaParams?: FilterExpression[] | undefined;
  usedIndex?: QueryIndex | undefined;
  /** Request parameters; as text when they came from a file. */
  query?: unknown;
  sqlQuery?: string | undefined;
  filteringType: FilteringType;
  /** Of the latest run, as ISO text. */
  createdAt: string;
}

/** The newest query comes first. */
export function readQueryHistory(): QueryHistoryEntry[] {
  const stored = readStoredJson(STORAGE_KEY);
  return Array.isArray(stored) ? stored : [];
}

/** Running the newest query again only renews its time. A full storage stops nothing. */
export function recordQueryHistory(entry: Omit<QueryHistoryEntry, 'createdAt'>): void {
  const history = readQueryHistory();
  const createdAt = new Date().toISOString();
  const [newest, ...older] = history;
  const isRepeated = newest !== undefined && identityOf(newest) === identityOf(entry);
  const recorded = isRepeated ? [{ ...newest, createdAt }, ...older] : [{ ...entry, createdAt }, ...history];
  const kept = recorded.length > MAX_ENTRIES ? recorded.slice(0, -1) : recorded;
  storeIfPossible(STORAGE_KEY, JSON.stringify(kept));
}

function identityOf(entry: Omit<QueryHistoryEntry, 'createdAt'>): string {
  const { tablePath, sorvantaParams, usedIndex, query, sqlQuery, filteringType } = entry;
  return JSON.stringify({ tablePath, sorvantaParams, usedIndex, query, sqlQuery, filteringType });
}
