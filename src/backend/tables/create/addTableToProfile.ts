import type { AwsProfile } from '../../connections/types';
import { DynamoTable } from '../DynamoTable';

/** Makes a new table known, so that its path leads to it at once. */
export function addTableToProfile(profile: AwsProfile, regionName: string, tableName: string): void {
  let region = profile.regions.find(({ name }) => name === regionName);
  if (!region) {
    // Its other tables are listed as soon as somebody asks for them.
    region = { name: regionName, tables: [], pending: true };
    profile.regions.push(region);
  }
  if (!region.tables.some(table => table.tableName === tableName)) {
    region.tables.push(new DynamoTable(tableName, regionName, profile.credentials, profile, profile.endpointUrl));
  }
  region.empty = undefined;
  // Tables can be created where they must not be listed. Such a region offers what is known of it.
  if (region.error) region.stale = true;
}
