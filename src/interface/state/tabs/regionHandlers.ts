import { parseTablePath } from '../../../shared/text/tablePath';
import { forgetRecentTable } from '../recentTables';
import type { TabsHandlers } from './handlers';
import { markRegionLoading } from './markRegionLoading';
import { findNamed, putLast } from './namedRecords';
import { receiveRegion, regionTimeout } from './receiveRegion';
import { showTable } from './tabRecord';
import type { ProfileRecord, RegionRecord } from './types';

export const regionHandlers = {
  REGION_TABLES_REQUESTED: (state, { profileName, region, force }) => ({
    ...state,
    profiles: markRegionLoading(state.profiles, profileName, region, force),
  }),

  REGION_TABLES_TIMED_OUT: (state, { profileName, region: regionName }) => {
    const region = findNamed(findNamed(state.profiles, profileName)?.regions ?? [], regionName);
    if (!region?.loading) return state;
    const error = regionTimeout(profileName, regionName);
    const stale = region.tables.length > 0;
    return receiveRegion(state, { profileName, region: { ...region, pending: false, stale, error } });
  },

  REGION_RESULT: (state, { payload }) => receiveRegion(state, payload),

  CHANGE_EXCLUDED_REGIONS: (state, { excludedRegions = [] }) => ({ ...state, excludedRegions }),

  ADD_TABLE: (state, { tablePath }) => {
    const { profileName, region: regionName, tableName } = parseTablePath(tablePath);
    const profile = findNamed(state.profiles, profileName);
    if (!profile) return state;
    const region = findNamed(profile.regions, regionName) ?? { name: regionName, tables: [] };
    // The region may have listed the new table before.
    const tables = [...otherTables(region, tableName), { tableName }];
    return { ...state, profiles: putRegionLast(state.profiles, profile, { ...region, tables }) };
  },

  REMOVE_TABLE: (state, { tablePath }) => {
    forgetRecentTable(tablePath);
    const { profileName, region: regionName, tableName } = parseTablePath(tablePath);
    const profile = findNamed(state.profiles, profileName);
    const region = findNamed(profile?.regions ?? [], regionName);
    if (!profile || !region) return state;
    const tables = otherTables(region, tableName);
    const profiles = putRegionLast(state.profiles, profile, { ...region, tables });
    return {
      ...state,
      profiles,
      tabs: state.tabs.map(tab => (tab.tablePath === tablePath ? showTable(tab, '') : tab)),
    };
  },
} satisfies Partial<TabsHandlers>;

function otherTables(region: RegionRecord, tableName: string): RegionRecord['tables'] {
  return region.tables.filter(table => table.tableName !== tableName);
}

function putRegionLast(profiles: ProfileRecord[], profile: ProfileRecord, region: RegionRecord): ProfileRecord[] {
  return putLast(profiles, { ...profile, regions: putLast(profile.regions, region) });
}
