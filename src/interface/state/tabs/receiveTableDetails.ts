import type { RequestFailure, TableDetails, TableDetailsResult } from '../../../shared/protocol/tables';
import { notifyError } from '../Notifications';
import { readDefaultQuery } from '../readDefaultQuery';
import { recordRecentTable } from '../recentTables';
import { changeTab, replaceTab } from './changes';
import { startFetch } from './fetching';
import { findNamed, putInPlace } from './namedRecords';
import { defaultScanRequest, getSelectedTab } from './selectors';
import type { InitialFilters, TabRecord, TabsState } from './types';

const SESSION_EXPIRED = 'ExpiredTokenException';

/** Shows what the table is and starts to read it. An answer about a table that the tab has left changes nothing. */
export function receiveTableDetails(state: TabsState, result: TableDetailsResult): TabsState {
  const tab = getSelectedTab(state, result.key);
  if (!tab) return state;
  recordRecentTable(result.path);
  if (result.error) notifySchemaFailure(result.error);
  if (result.path !== tab.tablePath) return state;
  return result.error ? showSchemaFailure(state, tab, result.error) : replaceTab(state, describeTable(tab, result));
}

function notifySchemaFailure(error: RequestFailure): void {
  if (error.code === SESSION_EXPIRED) notifyError('Your session has expired. Please reauthenticate.');
  notifyError(error.message, 'Failed to fetch table schema', () => ({ type: 'SHOW_MODAL', data: error }));
}

function showSchemaFailure(state: TabsState, tab: TabRecord, error: RequestFailure): TabsState {
  const failed = changeTab(state, tab, { isSchemaLoading: false, isDataLoading: false, schemaError: error });
  const profile = findNamed(state.profiles, tab.profileName);
  if (!profile || error.code !== SESSION_EXPIRED) return failed;
  if (profile.sso) {
    const signedOut = { ...profile, authenticationRequired: true, lazy: true, error: undefined };
    return { ...failed, profiles: putInPlace(state.profiles, signedOut) };
  }
  const { name: profileName, mfaSerial } = profile;
  return mfaSerial
    ? changeTab(failed, getSelectedTab(failed, tab.key), { mfaDetails: { profileName, mfaSerial } })
    : failed;
}

function describeTable(tab: TabRecord, { Table, TimeToLiveDescription }: TableDetails): TabRecord {
  const initialFiltersValue = chooseInitialFilters(tab);
  const described: TabRecord = {
    ...tab,
    isSchemaLoading: false,
    schemaError: undefined,
    schema: { ...Table, TTLAttribute: TimeToLiveDescription?.AttributeName },
    data: null,
    rowsRequest: undefined,
    excludedColumns: [],
    initialFiltersValue,
  };
  // The filter bar runs the filters as soon as it has loaded them.
  if (initialFiltersValue) return { ...described, filteringType: initialFiltersValue.filteringType };
  return startFetch(described, defaultScanRequest(tab));
}

/** The filters that the tab was opened with, unless they were meant for another table; else the table's default query. */
function chooseInitialFilters({ tablePath, initialFiltersValue }: TabRecord): InitialFilters | undefined {
  const isForThisTable = (initialFiltersValue?.favoriteTablePath ?? tablePath) === tablePath;
  if (initialFiltersValue && isForThisTable) return initialFiltersValue;
  const { id, name, params } = readDefaultQuery(tablePath);
  return id ? { favoriteName: name, favoriteId: id, favoriteTablePath: tablePath, ...params } : undefined;
}
