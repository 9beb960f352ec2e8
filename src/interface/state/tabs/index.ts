export type { TabsAction } from './actions';
export { createRegionLoadQueue, type RegionLoadQueue, type RegionLoadQueueOptions } from './createRegionLoadQueue';
export type { ItemList } from './ItemList';
export { pendingRegionOf, type RegionTablesSender, requestRegionTables, sendOpenedRegions } from './regionTables';
export { relativeTime } from './relativeTime';
export { defaultScanRequest, getAllTables, getSelectedTab, getTabAutoRefresh } from './selectors';
export { TabsContext, TabsProvider } from './TabsContext';
export { parseTablePath, type TableAddress, tablePathOf } from './tablePath';
export type * from './types';
