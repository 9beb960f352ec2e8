/*
 * Connects the search to the store: it reads the profiles, runs the search over their tables and
 * passes groups and load state to the result list. Opening a table and loading regions are left to
 * the callbacks of the owner.
 */
import { useMemo } from 'react';
import { getAllTables, getSearchedProfiles, TabsContext } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { type RegionKey, regionLoadOf } from '../loading/regionLoad';
import { searchTablesAcrossProfiles } from './searchTablesAcrossProfiles';
import { TableSearchResults } from './TableSearchResults';

export interface TableSearchProps {
  searchText: string;
  selectedProfile: string;
  selectedTableKey: string;
  onOpenTable: (tablePath: string, inNewTab: boolean) => void;
  onLoadRegions: (regions: readonly RegionKey[]) => void;
}

/** Looks for tables in every profile, those of the selected one first. */
export function TableSearch({ searchText, selectedProfile, onOpenTable, onLoadRegions, ...rest }: TableSearchProps) {
  const profiles = useStoreSelector(TabsContext, getSearchedProfiles);
  const tables = getAllTables({ profiles });
  // The search is repeated only when the table list, the text or the selected profile changes, so
  // `getAllTables` must return the same array for unchanged profiles to spare the work.
  const { groups, more } = useMemo(
    () => searchTablesAcrossProfiles(tables, searchText, { firstProfile: selectedProfile }),
    [tables, searchText, selectedProfile],
  );
  // The status shows the number of waiting regions, while `onLoad` passes on their keys.
  const { notLoaded, ...load } = useMemo(() => regionLoadOf(profiles), [profiles]);
  return (
    <TableSearchResults
      {...rest}
      groups={groups}
      more={more}
      searchText={searchText}
      onSelect={onOpenTable}
      loadStatus={{ ...load, notLoaded: notLoaded.length, onLoad: () => onLoadRegions(notLoaded) }}
    />
  );
}
