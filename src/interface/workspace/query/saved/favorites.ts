import { readDefaultQuery } from '../../../state/readDefaultQuery';
import type { FilteringType } from '../../../state/tabs';
import { pageStorage } from '../../../utils/pageStorage';
import { randomId } from '../../../utils/randomId';
import type { Favorite } from '../../../utils/storage/favorite';
import type { QueryState } from '../../types';
import { templateParametersOf } from '../parameters/templateParameters';
import { noteKept } from '../run/typedQueries';
import { savedQueryState } from './savedQueryState';

/** The saved queries of a table, in the order of saving. */
export function readFavorites(tablePath: string): readonly Favorite[] {
  return pageStorage.favorites.of(tablePath).read();
}

/** Saves the query of a tab. Fails when the storage is full. */
export function addFavorite(tablePath: string, name: string, state: QueryState, filteringType: FilteringType): void {
  const { favoriteId: _id, favoriteName: _name, tablePath: _path, otherTables: _others, ...filters } = state;
  const favorite: Favorite = { id: randomId(3), name, params: { ...filters, filteringType } };
  pageStorage.favorites.of(tablePath).save([...readFavorites(tablePath), favorite]);
  noteKept(state);
}

/** The names of the values that the query asks for. */
export function parametersOfFavorite({ params }: Favorite): string[] {
  const state = savedQueryState(params, { tablePath: '' });
  return templateParametersOf(state, state.filteringType);
}

/** A table whose default query is removed has none afterwards. */
export function removeFavorite(tablePath: string, id: string): void {
  const remaining = readFavorites(tablePath).filter(favorite => favorite.id !== id);
  pageStorage.favorites.of(tablePath).save(remaining);
  if (readDefaultQuery(tablePath).id === id) pageStorage.defaultQuery.of(tablePath).remove();
}

/** The table opens with this query from now on. */
export function makeDefaultQuery(tablePath: string, id: string): void {
  const favorite = readFavorites(tablePath).find(favorite => favorite.id === id);
  if (favorite) pageStorage.defaultQuery.of(tablePath).save(favorite);
}
