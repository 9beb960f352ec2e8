import { randomId } from '../../utils/randomId';
import { SETTINGS_SECTIONS } from '../settingsSections';
import { stopStream } from './fetching';
import { parseTablePath } from './tablePath';
import type { TabRecord } from './types';

interface NewTab {
  profileName?: string | undefined;
  tablePath?: string | undefined;
  showSchema?: boolean | undefined;
}

export function createTab({ profileName = '', tablePath = '', showSchema = false }: NewTab = {}): TabRecord {
  return {
    key: randomId(),
    title: titleOf(tablePath),
    tablePath,
    profileName,
    createdAt: Date.now(),
    activeSection: 'DATA',
    settingsSection: SETTINGS_SECTIONS[0],
    showData: !showSchema,
    isSchemaLoading: false,
    isDataLoading: false,
  };
}

/** Gives the tab another table, or none. Whatever belonged to the old one is gone, and what is on its way is late. */
export function showTable(tab: TabRecord, tablePath: string): TabRecord {
  return { ...resetTabData(tab), tablePath, title: titleOf(tablePath) };
}

function titleOf(tablePath: string): string {
  return parseTablePath(tablePath).tableName || 'New Tab';
}

function resetTabData(tab: TabRecord): TabRecord {
  return {
    ...stopStream(tab),
    isSchemaLoading: false,
    awaitingRegion: undefined,
    schema: undefined,
    schemaError: undefined,
    isDataLoading: false,
    data: null,
    rowsRequest: undefined,
    error: null,
    stats: undefined,
    attributesList: undefined,
    excludedColumns: [],
    lastParamsUsed: undefined,
    requestKey: undefined,
    lastEvaluatedKey: undefined,
    sqlNextToken: undefined,
    initialFiltersValue: undefined,
    filteringType: undefined,
    partiqlResult: undefined,
    autoRefresh: undefined,
  };
}
