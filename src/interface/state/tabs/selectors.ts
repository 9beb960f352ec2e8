import type { FetchParams } from '../../../shared/protocol/tables';
import { localEndpointFromProfileName } from '../../../shared/text/localEndpoint';
import { parseTablePath, tablePathOf } from '../../../shared/text/tablePath';
import { getFetchingOptions, getStreamRequestOptions } from '../../utils/fetchingOptions';
import type { ItemPlace } from './actions';
import { findNamed } from './namedRecords';
import type { ProfileRecord, TableListEntry, TabRecord, TabsState } from './types';

/** The tab with the key; without one the selected tab. */
export function getSelectedTab(state: TabsState, key = state.selectedTabKey): TabRecord | undefined {
  return state.tabs.find(tab => tab.key === key);
}

/** The profile of the selected tab, when it is loaded. */
export function getSelectedProfile(state: TabsState): ProfileRecord | undefined {
  return findNamed(state.profiles, getSelectedTab(state)?.profileName ?? '');
}

/** The address of the database that a profile stands for; nothing for profiles of AWS. */
export function endpointOfProfile({ profiles }: Pick<TabsState, 'profiles'>, profileName: string): string | undefined {
  return findNamed(profiles, profileName)?.endpointUrl ?? localEndpointFromProfileName(profileName);
}

/** The tab whose items an action is about. */
export function findDataTab(state: TabsState, { tablePath, tabKey }: ItemPlace): TabRecord | undefined {
  const chosen = getSelectedTab(state, tabKey);
  if (tablePath === undefined || chosen?.tablePath === tablePath) return chosen;
  return state.tabs.find(tab => tab.tablePath === tablePath);
}

/** What a tab shows as long as nobody asked for anything else: the beginning of its table. */
export function defaultScanRequest({ key, tablePath }: Pick<TabRecord, 'key' | 'tablePath'>): FetchParams {
  return {
    ...getStreamRequestOptions(),
    tablePath,
    key,
    operationType: 'SCAN',
    params: { TableName: parseTablePath(tablePath).tableName, Limit: getFetchingOptions().paginationLimit },
  };
}

/** The request that reads the tab's rows again. Another way of filtering drops the last one, but not the rows. */
export function lastReadOf(tab: TabRecord): FetchParams {
  const { key, tablePath, lastParamsUsed, rowsRequest } = tab;
  if (lastParamsUsed) return lastParamsUsed;
  return rowsRequest ? { ...getStreamRequestOptions(), tablePath, key, ...rowsRequest } : defaultScanRequest(tab);
}

export function getTabAutoRefresh(tab: TabRecord): boolean {
  return tab.autoRefresh ?? getFetchingOptions().autoRefresh;
}

const tablesOfProfiles = new WeakMap<ProfileRecord[], TableListEntry[]>();

/** Every listed table of every profile; the same list as long as the profiles are the same. */
export function getAllTables({ profiles }: Pick<TabsState, 'profiles'>): TableListEntry[] {
  const tables = tablesOfProfiles.get(profiles) ?? profiles.flatMap(tablesOfProfile);
  tablesOfProfiles.set(profiles, tables);
  return tables;
}

function tablesOfProfile({ name: profileName, regions }: ProfileRecord): TableListEntry[] {
  return regions
    .filter(region => !region.disabled)
    .flatMap(({ name: region, tables, cached }) =>
      tables.map(({ tableName }) => ({
        tablePath: tablePathOf({ profileName, region, tableName }),
        profile: profileName,
        region,
        tableName,
        ...(cached && { cached }),
      })),
    );
}
