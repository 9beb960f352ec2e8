/*
 * Flattens regions, prefix groups and tables into one list of rows, in the order they are drawn.
 * Each region is filtered first, then grouped, and closed regions or groups contribute only their
 * header. Levels, positions and sibling counts are worked out here because only part of the list
 * is drawn at a time, so they cannot be read from the document.
 */
import { tablePathOf } from '../../../../shared/text/tablePath';
import type { RegionRecord } from '../../../state/tabs';
import type { ListRow } from '../rows/useRowKeys';
import { groupByNamePrefix, type TableBlock } from './groupByNamePrefix';

/** One line of the region tree. */
export type TreeRow = RegionRow | GroupRow | TableRow | LoadingRow;

interface RowPlace extends ListRow {
  /** 1 for a region. */
  level: number;
  /** Among the rows under the same header, from 1. */
  position: number;
  /**
   * Size of the set that `position` counts in; groups and ungrouped tables of a region share one
   * set.
   */
  siblings: number;
}

export interface RegionRow extends RowPlace {
  kind: 'region';
  region: RegionRecord;
  isExpanded: boolean;
  /** Tables that pass the filter. */
  tableCount: number;
}

export interface GroupRow extends RowPlace {
  kind: 'group';
  isExpanded: boolean;
  tableCount: number;
}

export interface TableRow extends RowPlace {
  kind: 'table';
  tablePath: string;
}

export interface LoadingRow extends RowPlace {
  kind: 'loading';
}

export interface TreeContent {
  profileName: string;
  regions: readonly RegionRecord[];
  openedRegions: readonly string[];
  filteredText: string;
  groupByPrefix: boolean;
  /** Ids of the rows of closed groups. */
  collapsedGroups: ReadonlySet<string>;
}

export function listTreeRows(content: TreeContent): TreeRow[] {
  return content.regions.flatMap((region, index) => listRegionRows(region, index + 1, content));
}

/** Nothing is known of its tables until somebody asks for them. */
export function isNotListed({ pending, loading, error, stale }: RegionRecord): boolean {
  // An error beside `stale` does not count, since the region still has an older list to show.
  // Loading overrides both, so a pending region stops being "not listed" as soon as its request
  // runs.
  return Boolean((pending || (error && !stale)) && !loading);
}

function listRegionRows(region: RegionRecord, position: number, content: TreeContent): TreeRow[] {
  // An empty filter keeps every table, because each string includes the empty one.
  const sought = content.filteredText.toLowerCase();
  const tables = region.tables.filter(({ tableName }) => tableName.toLowerCase().includes(sought));
  // A region can be remembered as open and still stay closed here until its tables are asked for.
  const isExpanded = content.openedRegions.includes(region.name) && !isNotListed(region);
  const place = { level: 1, position, siblings: content.regions.length };
  const header: TreeRow = {
    ...place,
    kind: 'region',
    id: region.name,
    text: region.name,
    region,
    isExpanded,
    tableCount: tables.length,
  };
  if (!isExpanded) return [header];
  // Looks at the unfiltered tables: a region that reloads while the filter hides all its tables
  // shows just its header, not a loading row.
  if (region.loading && region.tables.length === 0) return [header, loadingRow(region.name)];
  return [header, ...listTableRows(region.name, tables, content)];
}

function loadingRow(region: string): TreeRow {
  // Nothing follows the slash, so the id cannot equal that of a group, whose prefix is never
  // empty.
  return { kind: 'loading', id: `${region}/`, text: '', level: 2, position: 1, siblings: 1 };
}

type Tables = RegionRecord['tables'];

/** The groups with their tables, then the tables without a group. */
function listTableRows(region: string, tables: Tables, content: TreeContent): TreeRow[] {
  // Grouping sees only the tables that passed the filter, so groups can dissolve while somebody
  // types.
  const blocks = content.groupByPrefix ? groupByNamePrefix(tables) : [{ tables }];
  const groups = blocks.filter(({ prefix }) => prefix);
  // At most one block has no prefix, and there is none when every table found a group.
  const ungrouped = blocks.find(({ prefix }) => !prefix)?.tables ?? [];
  const siblings = groups.length + ungrouped.length;

  function tableRow(tableName: string, place: Omit<RowPlace, 'id' | 'text'>): TreeRow {
    const tablePath = tablePathOf({ profileName: content.profileName, region, tableName });
    // The path doubles as the id, which `RegionTree` compares with the selected and the affected
    // tables.
    return { ...place, kind: 'table', id: tablePath, text: tableName, tablePath };
  }
  function groupRows({ prefix = '', tables: members }: TableBlock<Tables[number]>, index: number): TreeRow[] {
    // The region is part of the id, so closing `r1/app` leaves `r2/app` open. `collapsedGroups`
    // holds these ids, so both must keep the same form.
    const id = `${region}/${prefix}`;
    const isExpanded = !content.collapsedGroups.has(id);
    const place = { level: 2, position: index + 1, siblings };
    const header: TreeRow = { ...place, kind: 'group', id, text: prefix, isExpanded, tableCount: members.length };
    if (!isExpanded) return [header];
    const rows = members.map(({ tableName }, position) =>
      tableRow(tableName, { level: 3, position: position + 1, siblings: members.length }),
    );
    return [header, ...rows];
  }
  // Ungrouped tables continue the count of the groups: after two groups the first of them has
  // position 3.
  return [
    ...groups.flatMap(groupRows),
    ...ungrouped.map(({ tableName }, index) =>
      tableRow(tableName, { level: 2, position: groups.length + index + 1, siblings }),
    ),
  ];
}
