/*
 * Lists the tables of a profile that have saved queries and narrows those queries by a typed text.
 * Each render reads the favorites from storage again, table by table, drops the tables without any
 * and hands the rest to TableFavorites. The filter text lives in this component and is lost with
 * it, while the names of the opened tables are kept in page storage.
 */
import { useState } from 'react';
import { tablePathOf } from '../../../shared/text/tablePath';
import { getSelectedTab, type RegionRecord, TabsContext } from '../../state/tabs';
import { EmptyState, Kbd } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { pageStorage } from '../../utils/pageStorage';
import { commandShortcut } from '../../utils/shortcuts';
import type { Favorite } from '../../utils/storage/favorite';
import { useStoredValue } from '../../utils/storage/useStoredValue';
import { readFavorites } from '../../workspace';
import { ListFilterBar } from '../sidebar/ListFilterBar';
import { TableFavorites } from './TableFavorites';

interface FavoritesPanelProps {
  tabKey: string;
  selectedProfile: string;
  /** Of that profile. */
  regions: readonly RegionRecord[];
}

/** The saved queries of a profile, by table. */
export function FavoritesPanel({ tabKey, selectedProfile, regions }: FavoritesPanelProps) {
  // The storage tells nobody about a new favourite: the tab is drawn again instead.
  useStoreSelector(TabsContext, state => getSelectedTab(state));
  const [filterText, setFilterText] = useState('');
  const [openTables, setOpenTables] = useStoredValue(pageStorage.openedFavorites);
  const tables = tablesWithFavorites(selectedProfile, regions);
  // Compares without regard to case, so "ord" finds "Last Orders". The empty text is part of every
  // name and so lets all favorites through.
  const isFound = ({ name }: Favorite) => name.toLowerCase().includes(filterText.toLowerCase());

  // Closes an open table and opens a closed one. A list that got shorter without the name shows
  // that the table was open: with [a, b], toggling a stores [b], and toggling c stores [a, b, c].
  function toggle(tableName: string): void {
    const others = openTables.filter(name => name !== tableName);
    setOpenTables(others.length < openTables.length ? others : [...openTables, tableName]);
  }

  return (
    <section aria-label="Favorites" className="flex min-h-0 flex-1 flex-col">
      <div className="min-h-0 flex-1 overflow-y-auto p-1.5">
        {tables.length === 0 && (
          <EmptyState
            size="sm"
            title={<h2>No favorites yet</h2>}
            description="Save a query to quickly reopen it from this panel."
            actions={
              <span className="text-faint">
                <Kbd>{commandShortcut('UI/OPEN_BOOKMARK')}</Kbd> in query view
              </span>
            }
          />
        )}
        {tables.map(({ tablePath, tableName, favorites }) => (
          <TableFavorites
            key={tablePath}
            tabKey={tabKey}
            tablePath={tablePath}
            tableName={tableName}
            favorites={favorites.filter(isFound)}
            // A search looks into every table.
            isOpen={filterText !== '' || openTables.includes(tableName)}
            onToggle={() => toggle(tableName)}
          />
        ))}
      </div>
      <ListFilterBar
        subject="favorites"
        value={filterText}
        onValueChange={setFilterText}
        onDelete={() => setFilterText('')}
      />
    </section>
  );
}

/**
 * Keeps the order of the regions and of the tables in them. The filter text plays no part here, so
 * a table whose favorites all fail the search keeps its heading, and an empty result means that
 * nothing is saved.
 */
function tablesWithFavorites(profileName: string, regions: readonly RegionRecord[]) {
  return regions
    .flatMap(({ name: region, tables }) =>
      tables.map(({ tableName }) => {
        const tablePath = tablePathOf({ profileName, region, tableName });
        return { tablePath, tableName, favorites: readFavorites(tablePath) };
      }),
    )
    .filter(({ favorites }) => favorites.length > 0);
}
