import type { TableListEntry } from '../../../state/tabs';
import { termScore } from './fuzzyScore';
import { parseTableSearch, type TableSearchQuery } from './parseTableSearch';
import { profileColor } from './profileColor';

export interface TableSearchResult {
  /** In the order of their best table. */
  groups: TableSearchGroup[];
  /** Tables in the groups. */
  shown: number;
  /** Matching tables that were left out. */
  more: number;
  total: number;
}

export interface TableSearchGroup {
  profile: string;
  color: string;
  tables: FoundTable[];
}

export interface FoundTable extends TableListEntry {
  score: number;
}

export interface TableSearchOptions {
  /** How many tables to show at most; 50 by default. */
  limit?: number;
  /** Its tables come before all others, however well those match. */
  firstProfile?: string;
}

/** Finds tables by a few letters of their names, the best matches first. */
export function searchTablesAcrossProfiles(
  entries: readonly TableListEntry[],
  text: string,
  { limit = 50, firstProfile }: TableSearchOptions = {},
): TableSearchResult {
  const query = parseTableSearch(text);
  const found: FoundTable[] = [];
  for (const entry of entries) {
    const score = scoreTable(entry, query);
    if (score > 0) found.push({ ...entry, score });
  }
  const isFirst = ({ profile }: FoundTable) => Number(profile === firstProfile);
  found.sort((a, b) => isFirst(b) - isFirst(a) || b.score - a.score || compareNames(a, b));
  const tables = found.slice(0, limit);
  return {
    groups: groupByProfile(tables),
    shown: tables.length,
    more: found.length - tables.length,
    total: found.length,
  };
}

function scoreTable(entry: TableListEntry, { terms, profile = '', region = '' }: TableSearchQuery): number {
  if (!entry.profile.toLowerCase().includes(profile) || !entry.region.toLowerCase().includes(region)) return 0;
  if (terms.length === 0) return 1;
  let sum = 0;
  for (const term of terms) {
    const score = termScore(entry, term);
    if (score === 0) return 0;
    sum += score;
  }
  return sum;
}

const { compare } = new Intl.Collator();

function compareNames(a: TableListEntry, b: TableListEntry): number {
  return compare(a.tableName, b.tableName) || compare(a.region, b.region);
}

function groupByProfile(tables: readonly FoundTable[]): TableSearchGroup[] {
  const groups = new Map<string, TableSearchGroup>();
  for (const table of tables) {
    const { profile } = table;
    const group = groups.get(profile) ?? { profile, color: profileColor(profile), tables: [] };
    groups.set(profile, group);
    group.tables.push(table);
  }
  return [...groups.values()];
}
