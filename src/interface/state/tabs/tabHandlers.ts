import type { FetchParams } from '../../../shared/protocol/tables';
import { changeTab, replaceTab, withChanges } from './changes';
import { stopStream } from './fetching';
import type { TabsHandlers } from './handlers';
import { findNamed } from './namedRecords';
import { awaitedCodeOf } from './profileStatus';
import { startSchemaLoad } from './schemaLoad';
import { getSelectedTab } from './selectors';
import { showTable } from './tabRecord';
import type { FilteringType, TabsState } from './types';

export const tabHandlers = {
  CHANGE_ACTIVE_TABLE_KEY: (state, { tableKey }) => {
    const tab = getSelectedTab(state);
    const isShown = tab?.tablePath === tableKey;
    // A double click must not read the table twice.
    if (!tab || (isShown && tab.isSchemaLoading)) return state;
    const shown = isShown ? tab : showTable(tab, tableKey);
    return tableKey && !shown.schema ? startSchemaLoad(state, shown) : replaceTab(state, shown);
  },

  CHANGE_CURRENT_TAB_SECTION: (state, { section }) => {
    const tab = getSelectedTab(state);
    return changeTab(state, tab, { activeSection: tab?.activeSection === section ? '' : section });
  },

  OPEN_SETTINGS_SECTION: (state, { settingsSection }) =>
    changeTab(state, getSelectedTab(state), { activeSection: 'SETTINGS', settingsSection }),

  CHANGE_SETTINGS_SECTION: (state, { settingsSection }) => changeTab(state, getSelectedTab(state), { settingsSection }),

  SET_EXCLUDED_COLUMNS: (state, { excludedColumns }) => changeTab(state, getSelectedTab(state), { excludedColumns }),

  SET_FILTERING_TYPE: (state, { filteringType }) => {
    const tab = getSelectedTab(state);
    const lastParamsUsed = keepFilteringParams(tab?.lastParamsUsed, filteringType);
    return changeTab(state, tab, {
      filteringType,
      lastParamsUsed,
      ...(!lastParamsUsed && { lastEvaluatedKey: undefined, sqlNextToken: undefined }),
    });
  },

  SHOW_DATA: (state, { showData }) => changeTab(state, getSelectedTab(state), { showData }),

  MARK_ROWS_OUTDATED: (state, { tabKey }) => changeTab(state, getSelectedTab(state, tabKey), { isOutdated: true }),

  SET_AUTO_REFRESH: (state, { enabled, tabKey }) =>
    changeTab(state, getSelectedTab(state, tabKey), { autoRefresh: enabled }),

  CONSUME_INITIAL_FILTERS: (state, { tabKey }) =>
    changeTab(state, getSelectedTab(state, tabKey), { initialFiltersValue: undefined }),

  SET_PARTIQL_RESULT: (state, { tabKey, result }) =>
    changeTab(state, getSelectedTab(state, tabKey), { partiqlResult: result }),

  CHANGE_MFA_DETAILS: (state, { mfaDetails }) => changeTab(state, getSelectedTab(state), { mfaDetails }),

  CHANGE_CURRENT_PROFILE_V2: (state, { profileName }) => {
    const tab = getSelectedTab(state);
    if (!tab) return state;
    const profile = findNamed(state.profiles, profileName);
    const awaitedCode = profile && awaitedCodeOf(profile);
    if (tab.profileName === profileName)
      return awaitedCode ? changeTab(state, tab, { mfaDetails: awaitedCode }) : state;
    return changeTab(state, stopStream(tab), {
      profileName,
      mfaDetails: awaitedCode,
      // Without a table the marks are those of the profile.
      ...(!tab.tablePath && { stale: profile?.stale, staleReason: profile?.staleReason }),
    });
  },

  SET_DARK_MODE: (state, { isDark }) => withChanges(state, { isDarkModeEnabled: isDark }),

  SET_CURRENTLY_EDITED_CELL: redrawSelectedTab,
  ADD_NEW_FAV: redrawSelectedTab,
} satisfies Partial<TabsHandlers>;

/** What of the last request also serves the other way of filtering. */
function keepFilteringParams(last: FetchParams | undefined, filteringType: FilteringType): FetchParams | undefined {
  if (!last) return undefined;
  const { params, sql, ...rest } = last;
  if (filteringType === 'SQL') return sql ? { ...rest, sql } : undefined;
  return params && { ...rest, params };
}

function redrawSelectedTab(state: TabsState): TabsState {
  const tab = getSelectedTab(state);
  return tab ? replaceTab(state, { ...tab }) : state;
}
