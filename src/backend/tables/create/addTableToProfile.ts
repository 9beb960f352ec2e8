import type { AwsProfile, ProfileRegion } from '../../connections/types';

/** Makes a new table known, so that its path leads to it at once. */
export function addTableToProfile(profile: AwsProfile, regionName: string, tableName: string): void {
  const region = ensureRegion(profile, regionName);
  if (!region.tables.includes(tableName)) region.tables.push(tableName);
  region.empty = undefined;
  // Tables can be created where they must not be listed. Such a region offers what is known of it.
  if (region.error) region.stale = true;
}

/** The region of the profile, which may not have used it so far. */
export function ensureRegion(profile: AwsProfile, regionName: string): ProfileRegion {
  const known = profile.regions.find(({ name }) => name === regionName);
  if (known) return known;
  // Its other tables are listed as soon as somebody asks for them.
  const region: ProfileRegion = { name: regionName, tables: [], pending: true };
  profile.regions.push(region);
  return region;
}
