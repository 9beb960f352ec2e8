/*
 * Turns a query into the sections of the palette. Tables are searched across all profiles and
 * grouped by profile; commands and links are matched by their texts. A query that filters by
 * profile or region gets tables only, and any other gets actions, then tables, then links.
 */
import Table2 from 'lucide-react/icons/table-2';
import { getAllTables, type ProfileRecord, pendingRegionOf } from '../../state/tabs';
import { isProfileSearch, parseTableSearch, searchTablesAcrossProfiles } from '../sidebar';
import { PALETTE_COMMANDS } from './paletteCommands';
import { filterPaletteEntries, type PaletteEntry } from './paletteEntries';
import { PALETTE_LINKS } from './paletteLinks';

export interface PaletteSection {
  title: string;
  /**
   * Identifies the section for React and for the id of its title. The prefix "profile/" keeps a
   * profile called "links" apart from the section of links.
   */
  key: string;
  /** Of the profile whose tables these are. */
  color?: string;
  items: PaletteEntry[];
}

export interface PaletteContent {
  sections: PaletteSection[];
  /** Tables that match but were left out. */
  more: number;
}

/** What the palette offers for the query: actions, the best tables by profile, links. */
export function listPaletteSections(query: string, profiles: ProfileRecord[]): PaletteContent {
  // The search may hold back some of the matching tables, and counts them in more.
  const { groups, more } = searchTablesAcrossProfiles(getAllTables({ profiles }), query);
  const tables = groups.map(group => ({
    title: group.profile,
    key: `profile/${group.profile}`,
    color: group.color,
    items: group.tables.map(
      ({ tableName, region, tablePath, cached }): PaletteEntry => ({
        label: tableName,
        subtext: region,
        icon: Table2,
        cached,
        pending: pendingRegionOf(profiles, tablePath) !== undefined,
        action: { type: 'table', tablePath },
      }),
    ),
  }));
  if (isForTablesOnly(query)) return { sections: tables, more };

  const actions = { title: 'Actions', key: 'actions', items: filterPaletteEntries(query, PALETTE_COMMANDS) };
  const links = { title: 'Links', key: 'links', items: filterPaletteEntries(query, PALETTE_LINKS) };
  // Empty sections are dropped, so that no title stands alone and a search without any match gives
  // an empty list.
  return { sections: [actions, ...tables, links].filter(({ items }) => items.length > 0), more };
}

function isForTablesOnly(query: string): boolean {
  const { profile, region } = parseTableSearch(query);
  // A region filter is enough without a profile. A lone @ also has to count, so that the tables
  // show before a name is typed.
  return isProfileSearch(query) || profile !== undefined || region !== undefined;
}
