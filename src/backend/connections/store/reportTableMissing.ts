import { forgetTable } from './forgetTable';
import type { ProfileStore } from './ProfileStore';

/** Forgets a table that AWS no longer knows, and has its region listed again. Comes back at once. */
export function reportTableMissing(store: ProfileStore, tablePath = ''): void {
  const [profileName = ''] = tablePath.split('#');
  const region = forgetTable(store.profiles, tablePath);
  if (region) void store.loadRegion(profileName, region.name, { force: true });
}
