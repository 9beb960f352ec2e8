/*
 * Joins two lists of history entries into one of at most a hundred, newest first, and recognises
 * repeats by a few chosen members instead of the whole object.
 */
import { isRecord } from '../../../../shared/values/isRecord';

const MAX_ENTRIES = 100;

/** The newest entries of both lists, each once. */
export function mergeHistoryEntries(existing: readonly object[], incoming: readonly object[]): object[] {
  const entries = new Map<string, object>();
  for (const entry of [...existing, ...incoming]) {
    const identity = identityOf(entry);
    // The first entry of an identity wins, so an existing entry stays even when its incoming twin
    // differs in other members.
    if (!entries.has(identity)) entries.set(identity, entry);
  }
  return [...entries.values()].sort((a, b) => timeOf(b) - timeOf(a)).slice(0, MAX_ENTRIES);
}

function identityOf(entry: object): string {
  const { tablePath, sorvantaParams, usedIndex, query, sqlQuery, filteringType, createdAt } = membersOf(entry);
  const indexName = isRecord(usedIndex) ? usedIndex.IndexName : undefined;
  return JSON.stringify({ tablePath, sorvantaParams, indexName, query, sqlQuery, filteringType, createdAt });
}

function timeOf(entry: object): number {
  // A missing or unreadable date parses to NaN, which would upset the sort. As 0 it counts as 1970
  // and falls behind recent entries.
  return Date.parse(String(membersOf(entry).createdAt)) || 0;
}

function membersOf(entry: object): Record<string, unknown> {
  return isRecord(entry) ? entry : {};
}
