import { isRecord } from '../../../../shared/values/isRecord';
import type { FilteringType } from '../../../state/tabs';
import { pageStorage } from '../../../utils/pageStorage';
import type { FilterExpression, QueryIndex } from '../../types';

const MAX_ENTRIES = 99;
/** In characters: settings and favourites need room in the same storage. */
const MAX_LENGTH = 500_000;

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
  return (pageStorage.queryHistory.read() as QueryHistoryEntry[]).filter(isReadable);
}

/** An imported history may hold anything. */
function isReadable({ tablePath, sorvantaParams, sqlQuery }: QueryHistoryEntry): boolean {
  const rows = sorvantaParams ?? [];
  const hasRows = Array.isArray(rows) && rows.every(isRecord);
  return typeof tablePath === 'string' && hasRows && typeof (sqlQuery ?? '') === 'string';
}

/** Running the newest query again only renews its time. A full storage stops nothing. */
export function recordQueryHistory(entry: Omit<QueryHistoryEntry, 'createdAt'>): void {
  const history = readQueryHistory();
  const createdAt = new Date().toISOString();
  const [newest, ...older] = history;
  const isRepeated = newest !== undefined && identityOf(newest) === identityOf(entry);
  const recorded = isRepeated ? [{ ...newest, createdAt }, ...older] : [{ ...entry, createdAt }, ...history];
  const kept = recorded.length > MAX_ENTRIES ? recorded.slice(0, -1) : recorded;
  pageStorage.queryHistory.write(withinBudget(kept));
}

/** The newest have the first claim. A query that is too long leaves the others their places. */
function withinBudget(entries: readonly QueryHistoryEntry[]): QueryHistoryEntry[] {
  let room = MAX_LENGTH;
  return entries.filter(entry => {
    const { length } = JSON.stringify(entry);
    if (length > room) return false;
    room -= length;
    return true;
  });
}

function identityOf(entry: Omit<QueryHistoryEntry, 'createdAt'>): string {
  const { tablePath, sorvantaParams, usedIndex, query, sqlQuery, filteringType } = entry;
  return JSON.stringify({ tablePath, sorvantaParams, usedIndex, query, sqlQuery, filteringType });
}
