import { pageStorage } from '../utils/pageStorage';
import type { Favorite } from '../utils/storage/favorite';

/** The query that a table opens with; without an id there is none. */
export function readDefaultQuery(tablePath: string): Partial<Favorite> {
  return pageStorage.defaultQuery.of(tablePath).read() ?? {};
}
