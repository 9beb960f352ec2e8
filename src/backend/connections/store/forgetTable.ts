import { parseTablePath } from '../../../shared/text/tablePath';
import { profileKeyOf } from '../regions/profileKey';
import { type TableListCache, tableListCache } from '../regions/TableListCache';
import type { AwsProfile, ProfileRegion } from '../types';

/** Takes a table that is gone off its region and off the list of the next start. Gives the region if it is loaded. */
export function forgetTable(
  profiles: ReadonlyMap<string, AwsProfile>,
  tablePath: string,
  cache: TableListCache = tableListCache,
): ProfileRegion | undefined {
  const { profileName, region: regionName, tableName } = parseTablePath(tablePath);
  const profile = profiles.get(profileName);
  const region = profile?.regions.find(({ name }) => name === regionName);
  if (!profile || !region || !tableName) return undefined;
  region.tables = region.tables.filter(name => name !== tableName);
  region.empty = region.tables.length === 0 || undefined;
  void cache.evictTable(profileKeyOf(profile), region.name, tableName);
  return region;
}
