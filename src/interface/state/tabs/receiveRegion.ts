import type { ProfileLoadErrorRecord, RegionResult } from '../../../shared/protocol/connections';
import { parseTablePath } from '../../../shared/text/tablePath';
import { findNamed, putInPlace } from './namedRecords';
import { requestTableDetails } from './schemaLoad';
import type { RegionRecord, SchemaError, TabRecord, TabsState } from './types';

/** Takes over the tables of a region; tabs that waited for them go on. */
export function receiveRegion(state: TabsState, { profileName, region }: RegionResult): TabsState {
  const profile = findNamed(state.profiles, profileName);
  if (!profile) return state;
  const regions = putInPlace<RegionRecord>(profile.regions, { ...region, loading: false });
  return {
    ...state,
    profiles: putInPlace(state.profiles, { ...profile, regions }),
    tabs: state.tabs.map(tab => (isWaitingFor(tab, profileName, region) ? loadTableOf(tab, region) : tab)),
  };
}

/** What stands in the place of a region's answer that did not come in time. */
export function regionTimeout(profile: string, region: string): ProfileLoadErrorRecord {
  const message = `Loading region ${region} timed out. Retry the region to load its tables.`;
  return {
    kind: 'SorvantaProfileLoadError',
    version: 1,
    category: 'network',
    code: 'AWS_CONNECT_TIMEOUT',
    message,
    profile,
    region,
    operation: 'load-region',
    retryable: true,
    timestamp: new Date().toISOString(),
    cause: { name: 'TimeoutError', message },
  };
}

function isWaitingFor(tab: TabRecord, profileName: string, region: RegionRecord): boolean {
  const wanted = parseTablePath(tab.tablePath);
  return tab.awaitingRegion === tab.tablePath && wanted.profileName === profileName && wanted.region === region.name;
}

function loadTableOf(tab: TabRecord, region: RegionRecord): TabRecord {
  const { tableName } = parseTablePath(tab.tablePath);
  if (region.tables.some(table => table.tableName === tableName)) {
    requestTableDetails(tab);
    return { ...tab, awaitingRegion: undefined };
  }
  const schemaError = region.error ?? tableNotFound(tableName, region.name);
  return { ...tab, awaitingRegion: undefined, isSchemaLoading: false, schemaError };
}

function tableNotFound(tableName: string, region: string): SchemaError {
  return {
    kind: 'missing',
    name: 'TableNotFoundError',
    code: 'TABLE_NOT_FOUND',
    message: `Table ${tableName} was not found in ${region}. It may have been deleted.`,
  };
}
