import { profileKeyOf } from '../regions/profileKey';
import { tableListCache } from '../regions/TableListCache';
import type { ProfileStore } from './ProfileStore';

/** Forgets a table that AWS no longer knows, and has its region listed again. Comes back at once. */
export function reportTableMissing(store: ProfileStore, tablePath = ''): void {
  const [profileName = '', regionName, tableName] = tablePath.split('#');
  const profile = store.profiles.get(profileName);
  const region = profile?.regions.find(({ name }) => name === regionName);
  if (!profile || !region || !tableName) return;
  region.tables = region.tables.filter(table => table.tableName !== tableName);
  region.empty = region.tables.length === 0 || undefined;
  void tableListCache.evictTable(profileKeyOf(profile), region.name, tableName);
  void store.loadRegion(profileName, region.name, { force: true });
}
