import { platform } from '../../platform';
import { replaceTab } from './changes';
import { markRegionLoading } from './markRegionLoading';
import { pendingRegionOf } from './regionTables';
import type { TabRecord, TabsState } from './types';

/** Asks what the tab's table is; when its region has not listed its tables yet, that comes first. */
export function startSchemaLoad(state: TabsState, tab: TabRecord): TabsState {
  const loadingTab = { ...tab, isSchemaLoading: true, schemaError: undefined, awaitingRegion: undefined };
  const pendingRegion = pendingRegionOf(state.profiles, tab.tablePath);
  if (!pendingRegion) {
    requestTableDetails(tab);
    return replaceTab(state, loadingTab);
  }
  const profiles = markRegionLoading(state.profiles, pendingRegion.profileName, pendingRegion.region);
  return replaceTab({ ...state, profiles }, { ...loadingTab, awaitingRegion: tab.tablePath });
}

export function requestTableDetails({ tablePath, key }: TabRecord): void {
  platform.channelClient.send('TABLE_DETAILS_REQUEST', { tablePath, key });
}
