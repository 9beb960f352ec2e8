import { formatDistanceToNow } from 'date-fns/formatDistanceToNow';
import type { QueryHistoryEntry } from '../../workspace';

/** How the query read its table. */
export function historyPrefix({ sorvantaParams, usedIndex, query }: QueryHistoryEntry): string {
  if (sorvantaParams) return usedIndex ? 'Query: ' : 'Scan: ';
  return query ? 'Raw Query: ' : 'SQL: ';
}

/** The whole query, without what only the program needs. */
export function historyDetails({ sorvantaParams, query, sqlQuery }: QueryHistoryEntry): string {
  if (!sorvantaParams) return sqlQuery ?? JSON.stringify(query);
  const rows = sorvantaParams.map(({ id, createdAt, logicalEvaluation, ...row }) => row);
  return JSON.stringify(rows, null, 2);
}

/** Such as "about 2 hours ago"; empty when an imported entry has no time. */
export function historyAge({ createdAt }: QueryHistoryEntry): string {
  return Number.isNaN(Date.parse(createdAt)) ? '' : formatDistanceToNow(createdAt, { addSuffix: true });
}
