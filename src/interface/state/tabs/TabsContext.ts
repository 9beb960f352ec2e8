/*
 * Sets up the central store: a starting state with one selected tab and profiles that count as
 * loading, joined to the reducer in a context. The starting state is built once, when the module
 * loads.
 */
import { createReducerContext } from '../../utils/createReducerContext';
import { isDarkTheme } from '../../utils/theme';
import { createTab } from './tabRecord';
import { tabsReducer } from './tabsReducer';
import type { TabsState } from './types';

export function createTabsState(): TabsState {
  const tab = createTab();
  return {
    tabs: [tab],
    selectedTabKey: tab.key,
    profiles: [],
    isProfilesLoading: true,
    isDarkModeEnabled: isDarkTheme(),
    reloadingProfileNames: [],
    profileReloadErrors: {},
  };
}

/** The open tabs with their items, and the profiles with their tables. */
export const [TabsContext, TabsProvider] = createReducerContext(tabsReducer, createTabsState());
