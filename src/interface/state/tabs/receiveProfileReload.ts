import type { ReloadProfileResult } from '../../../shared/protocol/connections';
import { parseTablePath } from '../../../shared/text/tablePath';
import { findNamed } from './namedRecords';
import { requestTableDetails } from './schemaLoad';
import type { ProfileRecord, RegionRecord, TabRecord, TabsState } from './types';

type ReloadFailure = Extract<ReloadProfileResult, { status: 'error' }>;

/** Takes over the outcome of a reload. Tabs stay open whatever it says; they only show that they may be out of date. */
export function receiveProfileReload(state: TabsState, result: ReloadProfileResult): TabsState {
  const { profileName } = result;
  const ended = {
    ...state,
    reloadingProfileNames: state.reloadingProfileNames.filter(name => name !== profileName),
  };
  if (result.status === 'success') return showReloadedProfile(ended, result.profile);
  return result.code === 'RELOAD_CANCELLED' ? ended : showReloadFailure(ended, result);
}

function showReloadedProfile(state: TabsState, profile: ProfileRecord): TabsState {
  const { [profile.name]: earlierError, ...profileReloadErrors } = state.profileReloadErrors;
  for (const tab of state.tabs) {
    if (tab.schema && parseTablePath(tab.tablePath).profileName === profile.name) requestTableDetails(tab);
  }
  return {
    ...state,
    profileReloadErrors,
    profiles: state.profiles.map(other => (other.name === profile.name ? profile : other)),
    tabs: state.tabs.map(tab =>
      tab.profileName === profile.name ? { ...tab, ...staleMarks(tab, profile), mfaDetails: undefined } : tab,
    ),
  };
}

function showReloadFailure(state: TabsState, { profileName, code, message, mfaSerial }: ReloadFailure): TabsState {
  const marks = { stale: true, staleReason: message };
  const mfaDetails =
    code === 'MFA_REQUIRED' && mfaSerial ? { profileName, mfaSerial, isProfileReload: true } : undefined;
  return {
    ...state,
    profileReloadErrors: { ...state.profileReloadErrors, [profileName]: message },
    profiles: state.profiles.map(profile => (profile.name === profileName ? { ...profile, ...marks } : profile)),
    tabs: state.tabs.map(tab => {
      if (tab.profileName !== profileName) return tab;
      const asksForCode = mfaDetails && tab.key === state.selectedTabKey;
      return { ...tab, ...marks, ...(asksForCode && { mfaDetails }) };
    }),
  };
}

/** Whether the tab's table is still what the reloaded profile lists. */
function staleMarks({ tablePath }: TabRecord, profile: ProfileRecord): Pick<TabRecord, 'stale' | 'staleReason'> {
  const { profileName, region, tableName } = parseTablePath(tablePath);
  // No table, or one of another profile that the tab was switched away from.
  if (profileName !== profile.name) return { stale: profile.stale, staleReason: profile.staleReason };
  const staleReason = whyStale(findNamed(profile.regions, region), region, tableName);
  return { stale: staleReason !== undefined, staleReason };
}

/** Whether the table was not there any more when its region was read last. */
export function isTableGone({ profiles }: Pick<TabsState, 'profiles'>, tablePath: string): boolean {
  const { profileName, region: regionName, tableName } = parseTablePath(tablePath);
  const region = findNamed(findNamed(profiles, profileName)?.regions ?? [], regionName);
  return region !== undefined && !region.stale && !region.error && lacksTable(region, tableName);
}

/** A region that has not listed its tables yet says nothing about them. */
function lacksTable({ pending, tables }: RegionRecord, tableName: string): boolean {
  return !pending && !tables.some(table => table.tableName === tableName);
}

function whyStale(region: RegionRecord | undefined, regionName: string, tableName: string): string | undefined {
  if (!region) return `Region ${regionName} is no longer available for this profile. The open tab was kept.`;
  if (region.stale) return region.staleReason || `Region ${regionName} could not be refreshed.`;
  if (!lacksTable(region, tableName)) return undefined;
  return `Table ${tableName} no longer exists in ${regionName}. The open tab was kept.`;
}
