import { type Favorite, readDefaultQuery } from '../../../state/readDefaultQuery';
import type { FilteringType } from '../../../state/tabs';
import { randomId } from '../../../utils/randomId';
import { isRecord, readStoredJson } from '../../../utils/storedJson';
import type { QueryState } from '../../types';

/** The saved queries of a table, in the order of saving. */
export function readFavorites(tablePath: string): Favorite[] {
  const stored = readStoredJson(favoritesKey(tablePath), `Ignoring corrupted favorites for ${tablePath}`);
  return Array.isArray(stored) ? stored.filter(isFavorite) : [];
}

/** Saves the query of a tab. Fails when the storage is full. */
export function addFavorite(tablePath: string, name: string, state: QueryState, filteringType: FilteringType): void {
  const { favoriteId: _id, favoriteName: _name, tablePath: _path, ...filters } = state;
  const favorite: Favorite = { id: randomId(3), name, params: { ...filters, filteringType } };
  storeFavorites(tablePath, [...readFavorites(tablePath), favorite]);
}

/** A table whose default query is removed has none afterwards. */
export function removeFavorite(tablePath: string, id: string): void {
  storeFavorites(
    tablePath,
    readFavorites(tablePath).filter(favorite => favorite.id !== id),
  );
  if (readDefaultQuery(tablePath).id === id) localStorage.removeItem(defaultQueryKey(tablePath));
}

/** The table opens with this query from now on. */
export function makeDefaultQuery(tablePath: string, id: string): void {
  const favorite = readFavorites(tablePath).find(favorite => favorite.id === id);
  if (favorite) localStorage.setItem(defaultQueryKey(tablePath), JSON.stringify(favorite));
}

function isFavorite(value: unknown): value is Favorite {
  return isRecord(value) && typeof value.id === 'string' && typeof value.name === 'string' && isRecord(value.params);
}

function storeFavorites(tablePath: string, favorites: readonly Favorite[]): void {
  localStorage.setItem(favoritesKey(tablePath), JSON.stringify(favorites));
}

function favoritesKey(tablePath: string): string {
  return `FAVOURITES_${tablePath}`;
}

function defaultQueryKey(tablePath: string): string {
  return `DEFAULT_${tablePath}`;
}
