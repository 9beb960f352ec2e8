import type { TabRecord, TabsState } from './types';

/** The record with the changes, or the record itself when they change nothing: then nothing is drawn again. */
export function withChanges<T extends object>(record: T, changes: Partial<T>): T {
  const isChanged = Object.entries(changes).some(([name, value]) => record[name as keyof T] !== value);
  return isChanged ? { ...record, ...changes } : record;
}

/** Puts the changed tab in its place. */
export function replaceTab(state: TabsState, tab: TabRecord): TabsState {
  if (state.tabs.includes(tab)) return state;
  return { ...state, tabs: state.tabs.map(other => (other.key === tab.key ? tab : other)) };
}

export function changeTab(state: TabsState, tab: TabRecord | undefined, changes: Partial<TabRecord>): TabsState {
  return tab ? replaceTab(state, withChanges(tab, changes)) : state;
}
