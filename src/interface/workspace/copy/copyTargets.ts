import type { CopyTargetSchema, KeyMapping } from '../../../shared/protocol/tableTools';
import { type TableAddress, tablePathOf } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';
import type { ProfileRecord } from '../../state/tabs';

export interface CopyTarget extends TableAddress {
  tablePath: string;
}

/** The tables of one region. */
export interface CopyTargetGroup {
  label: string;
  tables: CopyTarget[];
}

/** All listed tables but the source, as far as the search finds them. */
export function listCopyTargets(
  profiles: readonly ProfileRecord[],
  sourcePath: string,
  searchText: string,
): CopyTargetGroup[] {
  const search = searchText.trim().toLowerCase();
  const isOffered = ({ tablePath }: CopyTarget) => tablePath !== sourcePath && tablePath.toLowerCase().includes(search);
  return profiles.flatMap(({ name: profileName, regions }) =>
    regions
      .filter(({ error }) => !error)
      .map(({ name: region, tables }) => ({
        label: `${profileName} / ${region}`,
        tables: tables
          .map(({ tableName }) => ({ profileName, region, tableName }))
          .map(address => ({ ...address, tablePath: tablePathOf(address) }))
          .filter(isOffered)
          .toSorted((a, b) => a.tableName.localeCompare(b.tableName)),
      }))
      .filter(({ tables }) => tables.length > 0),
  );
}

/** The key of the source table, then every other attribute of the rows as it comes. */
export function collectSourceAttributes(keyNames: readonly string[], rows: readonly Item[]): string[] {
  const names = new Set(keyNames);
  for (const row of rows) for (const name of Object.keys(row)) names.add(name);
  return [...names];
}

/** Attributes of the same name fill the key; the others are for the user to choose. */
export function defaultKeyMapping({ KeySchema }: CopyTargetSchema, sourceAttributes: readonly string[]): KeyMapping {
  return Object.fromEntries(
    KeySchema.map(({ AttributeName: name }) => [name, sourceAttributes.includes(name) ? name : '']),
  );
}

export function isMappingComplete({ KeySchema }: CopyTargetSchema, mapping: KeyMapping): boolean {
  return KeySchema.every(({ AttributeName }) => mapping[AttributeName]);
}
