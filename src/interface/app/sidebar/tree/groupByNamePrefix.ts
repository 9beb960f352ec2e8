/** Tables whose names begin alike, or without a prefix those that have no such company. */
export interface TableBlock<T> {
  prefix?: string;
  tables: T[];
}

export interface GroupingOptions {
  /** Fewer tables than this are not grouped; 8 by default. */
  minTables?: number;
  /** Fewer tables than this make no group; 3 by default. */
  minGroupSize?: number;
}

/** The groups in the order of their first tables, then the tables that belong to none. */
export function groupByNamePrefix<T extends { tableName: string }>(
  tables: T[],
  { minTables = 8, minGroupSize = 3 }: GroupingOptions = {},
): TableBlock<T>[] {
  if (tables.length < minTables) return [{ tables }];
  const byPrefix = new Map<string | undefined, T[]>();
  for (const table of tables) {
    const prefix = tableNamePrefix(table.tableName);
    const members = byPrefix.get(prefix);
    if (members) members.push(table);
    else byPrefix.set(prefix, [table]);
  }
  const groups: TableBlock<T>[] = [];
  for (const [prefix, members] of byPrefix) {
    if (prefix && members.length >= minGroupSize) groups.push({ prefix, tables: members });
  }
  const grouped = new Set(groups.flatMap(group => group.tables));
  const rest = tables.filter(table => !grouped.has(table));
  return rest.length > 0 ? [...groups, { tables: rest }] : groups;
}

/** What stands before the first "-", "_" or "." of the name, when something follows it. */
function tableNamePrefix(tableName: string): string | undefined {
  return /^([^-_.]+)[-_.]./s.exec(tableName)?.[1];
}
