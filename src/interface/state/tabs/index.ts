export type { ItemAction, ItemPlace, StoredRecord, TabsAction } from './actions';
export { keyAttributeNames } from './attributeNames';
export { createRegionLoadQueue, type RegionLoadQueue, type RegionLoadQueueOptions } from './createRegionLoadQueue';
export type { ItemList } from './ItemList';
export { findLoadedItem, findLoadedItems, ItemsByKey } from './itemKeys';
export {
  isProfileOpen,
  type ProfileStatus,
  profileStatusOf,
  type SessionEvent,
  type SignIn,
  signInOf,
  ssoSourceOf,
} from './profileStatus';
export { isTableGone } from './receiveProfileReload';
export { refetchLastQuery, refetchTables } from './refetchLastQuery';
export { pendingRegionOf, type RegionTablesSender, requestRegionTables, sendOpenedRegions } from './regionTables';
export { relativeTime } from './relativeTime';
export { requestTableDetails } from './schemaLoad';
export { getSearchedProfiles, readExcludedRegions } from './searchedProfiles';
export {
  defaultScanRequest,
  endpointOfProfile,
  findDataTab,
  getAllTables,
  getSelectedProfile,
  getSelectedTab,
  getTabAutoRefresh,
  lastReadOf,
} from './selectors';
export { TabsContext, TabsProvider } from './TabsContext';
export { createTab } from './tabRecord';
export type * from './types';
export { useTabWithoutRows } from './useTabWithoutRows';
