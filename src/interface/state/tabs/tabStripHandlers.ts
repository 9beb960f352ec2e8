/*
 * Opens, closes and selects tabs by turning one state into the next. The selection is held as a
 * key, while neighbours are found by position in `tabs`. Opening a tab with a table also starts
 * the load of its schema, and closing one stops its stream.
 */
import { withChanges } from './changes';
import { stopStream } from './fetching';
import type { TabsHandlers } from './handlers';
import { startSchemaLoad } from './schemaLoad';
import { createTab } from './tabRecord';
import type { TabsState } from './types';

export const tabStripHandlers = {
  CHANGE_ACTIVE_TAB: (state, { tabKey }) => withChanges(state, { selectedTabKey: tabKey }),
  NEXT_TAB: state => selectNeighbour(state, 1),
  PREV_TAB: state => selectNeighbour(state, -1),

  NEW_TAB: (state, { initialFiltersValue, ...newTab }) => {
    // `??` takes the first profile only when no name was given, so an empty name is kept.
    const tab = createTab({ ...newTab, profileName: newTab.profileName ?? state.profiles[0]?.name });
    const filteredTab = { ...tab, initialFiltersValue, filteringType: initialFiltersValue?.filteringType };
    const opened = { ...state, tabs: [...state.tabs, filteredTab], selectedTabKey: tab.key };
    return tab.tablePath ? startSchemaLoad(opened, filteredTab) : opened;
  },

  CLOSE_TAB: (state, { tabKey }) => {
    const index = state.tabs.findIndex(tab => tab.key === tabKey);
    const closedTab = state.tabs[index];
    const tabs = state.tabs.filter(tab => tab !== closedTab);
    // Closing index 2 selects index 1; closing index 0 selects the tab that moves up to 0.
    const neighbour = tabs[Math.max(0, index - 1)];
    // The last tab stays.
    if (!closedTab || !neighbour) return state;
    stopStream(closedTab);
    return { ...state, tabs, selectedTabKey: state.selectedTabKey === tabKey ? neighbour.key : state.selectedTabKey };
  },
} satisfies Partial<TabsHandlers>;

/** Stays where it is at both ends. */
function selectNeighbour(state: TabsState, step: 1 | -1): TabsState {
  const index = state.tabs.findIndex(tab => tab.key === state.selectedTabKey);
  const neighbour = state.tabs[index + step];
  return neighbour ? { ...state, selectedTabKey: neighbour.key } : state;
}
