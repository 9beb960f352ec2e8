import { readMember } from '../../../shared/text/causes';
import { parseTablePath } from '../../../shared/text/tablePath';
import { randomId } from '../../utils/randomId';
import { SETTINGS_SECTIONS } from '../settingsSections';
import { stopStream } from './fetching';
import { lastReadOf } from './selectors';
import type { TabFrame, TabRecord } from './types';

interface NewTab {
  profileName?: string | undefined;
  tablePath?: string | undefined;
  showSchema?: boolean | undefined;
}

export function createTab({ profileName = '', tablePath = '', showSchema = false }: NewTab = {}): TabRecord {
  const frame: TabFrame = {
    key: randomId(),
    profileName,
    createdAt: Date.now(),
    activeSection: 'DATA',
    settingsSection: SETTINGS_SECTIONS[0],
    showData: !showSchema,
  };
  return openTable(frame, tablePath);
}

/** Gives the tab another table, or none. What is still on its way for the old one is late. */
export function showTable(tab: TabRecord, tablePath: string): TabRecord {
  stopStream(tab);
  return openTable(frameOf(tab), tablePath);
}

function openTable(frame: TabFrame, tablePath: string): TabRecord {
  return {
    ...frame,
    title: parseTablePath(tablePath).tableName || 'New Tab',
    tablePath,
    isSchemaLoading: false,
    isDataLoading: false,
    ...frame.earlierTables?.[tablePath],
  };
}

/** `Required` has the compiler ask for every field of a frame, the optional ones too. */
function frameOf(tab: TabRecord): Required<TabFrame> {
  const { key, profileName, createdAt, activeSection, settingsSection, showData, mfaDetails } = tab;
  const earlierTables = tablesSeenIn(tab);
  return { key, profileName, createdAt, activeSection, settingsSection, showData, mfaDetails, earlierTables };
}

function tablesSeenIn(tab: TabRecord): TabFrame['earlierTables'] {
  const { tablePath, schema, filteringType, earlierTables, error } = tab;
  if (!schema) return earlierTables;
  // The same request would only be refused again.
  const isRefused = readMember(error, 'name') === 'ValidationException';
  const lastParamsUsed = lastReadOf(isRefused ? { ...tab, lastParamsUsed: undefined } : tab);
  return { ...earlierTables, [tablePath]: { filteringType, lastParamsUsed } };
}
