import type { AwsProfile } from '../../connections/types';

/** Makes a new table known, so that its path leads to it at once. */
export function addTableToProfile(profile: AwsProfile, regionName: string, tableName: string): void {
  let region = profile.regions.find(({ name }) => name === regionName);
  if (!region) {
    // Its other tables are listed as soon as somebody asks for them.
    region = { name: regionName, tables: [], pending: true };
    profile.regions.push(region);
  }
  if (!region.tables.includes(tableName)) region.tables.push(tableName);
  region.empty = undefined;
  // Tables can be created where they must not be listed. Such a region offers what is known of it.
  if (region.error) region.stale = true;
}
