import { type KeyboardEvent, memo, useCallback, useContext, useState } from 'react';
import { parseTablePath } from '../../../shared/text/tablePath';
import { type TabSection, TabsContext } from '../../state/tabs';
import { pageStorage } from '../../utils/pageStorage';
import { ListFilterBar } from './ListFilterBar';
import { useRegionLoadQueue } from './loading/useRegionLoadQueue';
import { TableActionsMenu } from './menu/TableActionsMenu';
import { useTableMenu } from './menu/useTableMenu';
import { ProfileTables } from './ProfileTables';
import { isProfileSearch } from './search/parseTableSearch';
import { SearchModeLine } from './search/SearchModeLine';
import { TableSearch } from './search/TableSearch';
import { useAllProfilesSwitch } from './search/useAllProfilesSwitch';

export interface TableSelectorProps {
  tabKey: string;
  /** Empty when the tab has no table. */
  selectedTableKey: string;
  selectedProfile: string;
  /** Shows the table in the selected tab. */
  setCurrentlySelectedTable: (tablePath: string) => void;
}

/** The side panel that leads to every table: by region, or by a few letters of its name. */
export const TableSelector = memo(function TableSelector(props: TableSelectorProps) {
  const { tabKey, selectedTableKey, selectedProfile } = props;
  const { dispatch } = useContext(TabsContext.storeContext);
  const [filterText, setFilterText] = useState('');
  const [isForAllProfiles, flipAllProfiles] = useAllProfilesSwitch();
  const isSearching = isProfileSearch(filterText) || (isForAllProfiles && filterText.trim() !== '');
  const loadRegions = useRegionLoadQueue();
  const openTable = useOpenTable(props);
  const menuHandlers = useTableMenu();

  const changeFilter = useCallback((text: string) => {
    pageStorage.tableFilter.write(text);
    setFilterText(text);
  }, []);
  const clearFilter = useCallback(() => setFilterText(''), []);
  const changeSection = useCallback(
    (section: TabSection) => dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section }),
    [dispatch],
  );

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: takes the arrow keys that the filter's field has no use for
    <div id="tables-selector" className="flex min-h-0 flex-1 flex-col" onKeyDown={enterListFromFilter}>
      <TableActionsMenu tabKey={tabKey} handlers={menuHandlers}>
        <div className="relative min-h-0 flex-1">
          {/* It keeps its place behind the results, and comes back as it was. */}
          <div style={{ visibility: isSearching ? 'hidden' : 'visible' }}>
            <ProfileTables
              tabKey={tabKey}
              profileName={selectedProfile}
              filteredText={isSearching ? '' : filterText}
              selectedTableKey={selectedTableKey}
              onOpenTable={openTable}
            />
          </div>
          {isSearching && (
            <TableSearch
              searchText={filterText}
              selectedProfile={selectedProfile}
              selectedTableKey={selectedTableKey}
              onOpenTable={openTable}
              onLoadRegions={loadRegions}
            />
          )}
        </div>
      </TableActionsMenu>
      <SearchModeLine isSearching={isSearching} isForAllProfiles={isForAllProfiles} onFlip={flipAllProfiles} />
      <ListFilterBar
        subject="tables"
        value={filterText}
        onValueChange={changeFilter}
        onDelete={clearFilter}
        changeSection={changeSection}
      />
    </div>
  );
});

/** Shows a table of any profile in the selected tab, which then moves to that profile, or in a new tab. */
function useOpenTable({ selectedProfile, setCurrentlySelectedTable }: TableSelectorProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  return useCallback(
    (tablePath: string, inNewTab: boolean) => {
      const { profileName } = parseTablePath(tablePath);
      if (inNewTab) {
        dispatch({ type: 'NEW_TAB', tablePath, profileName });
        return;
      }
      if (profileName !== selectedProfile) dispatch({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName });
      setCurrentlySelectedTable(tablePath);
    },
    [dispatch, selectedProfile, setCurrentlySelectedTable],
  );
}

/** Arrow Down leads from the filter into the list that it filters. */
function enterListFromFilter(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== 'ArrowDown' || !(event.target instanceof HTMLInputElement)) return;
  event.preventDefault();
  // The results of a search come after the tree, which they hide.
  [...event.currentTarget.querySelectorAll<HTMLElement>('[data-row][tabindex="0"]')].at(-1)?.focus();
}
