import { parseTablePath } from '../../../shared/text/tablePath';
import { forgetTable } from './forgetTable';
import type { ProfileStore } from './ProfileStore';

/** Forgets a table that AWS no longer knows, and has its region listed again. Comes back at once. */
export function reportTableMissing(store: ProfileStore, tablePath = ''): void {
  const region = forgetTable(store.profiles, tablePath);
  if (region) void store.loadRegion(parseTablePath(tablePath).profileName, region.name, { force: true });
}
