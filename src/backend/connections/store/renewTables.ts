import { regionOf } from '../regions/listRegionTables';
import type { AwsProfile, ProfileRegion } from '../types';

/** The region with tables that sign with the present credentials of the profile, and not with those they came with. */
export function renewTables(profile: AwsProfile, region: ProfileRegion): ProfileRegion {
  const names = region.tables.map(({ tableName }) => tableName);
  return { ...region, tables: regionOf(profile, region.name, names).tables };
}
