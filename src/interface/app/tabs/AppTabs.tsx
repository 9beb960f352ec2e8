/*
 * Lays out the window below the header from the tabs store: the strip, the bar of sections, a
 * panel for each tab and, over them, the prompt for an MFA code. All tabs stay mounted, and only
 * the selected one is given a side panel or a sign-in view. Choices of a section or table go back
 * to the store as actions, and the new state comes down again through the selectors. The entry of
 * the selected tab's section in sectionScreens decides whether there is a side panel and where it
 * stands.
 */
import { useCallback, useContext } from 'react';
import {
  getSelectedProfile,
  getSelectedTab,
  type ProfileRecord,
  profileStatusOf,
  type RegionRecord,
  ssoSourceOf,
  type TabSection,
  TabsContext,
  type TabsState,
} from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import type { UpdatesManager } from '../../workspace';
import { sectionScreens } from '../screens';
import { isTabOpen } from './authentication/isTabOpen';
import { MfaPrompt } from './authentication/MfaPrompt';
import { ProfileAuthView } from './authentication/ProfileAuthView';
import { useCredentialProcess } from './authentication/useCredentialProcess';
import { AppSidebar } from './sections/AppSidebar';
import { ResizableSidebar } from './sections/ResizableSidebar';
import { useSidebarWidth } from './sections/useSidebarWidth';
import { TabStrip } from './strip/TabStrip';
import { TabPanel } from './TabPanel';
import { useKeptKeyboard } from './useKeptKeyboard';
import { useTabCommands } from './useTabCommands';

export interface AppTabsProps {
  /** Absent until its code has come. */
  updatesManager: UpdatesManager | undefined;
  isFilteringUIVisible: boolean;
  onReloadProfile: (profileName: string, mfaCode?: string) => void;
}

/** Everything below the header. The tabs stay as they are while others are in front of them. */
export function AppTabs(props: AppTabsProps) {
  const { updatesManager, isFilteringUIVisible, onReloadProfile } = props;
  const { dispatch } = useContext(TabsContext.storeContext);
  const tabs = useStoreSelector(TabsContext, state => state.tabs);
  const selectedTab = useStoreSelector(TabsContext, state => getSelectedTab(state));
  const profiles = useStoreSelector(TabsContext, state => state.profiles);
  const profile = useStoreSelector(TabsContext, getSelectedProfile);
  const isOpen = useStoreSelector(TabsContext, isTabOpen);
  const sidebar = useSidebarWidth();
  useTabCommands();
  useCredentialProcess();
  // The hook gets a string that describes what is in front, so it can tell a real change of view
  // from any other render.
  useKeptKeyboard(useStoreSelector(TabsContext, viewOfTab));

  const changeSection = useCallback(
    (section: TabSection) => dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section }),
    [dispatch],
  );
  // Goes to every TabPanel. These are memoized, so a new function on each render would make the
  // hidden tabs render too.
  const chooseTable = useCallback(
    (tableKey: string) => dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey }),
    [dispatch],
  );

  const screen = sectionScreens[selectedTab?.activeSection ?? ''];
  const regions = profile?.regions ?? NO_REGIONS;
  // Only the settings can be looked at without a profile. Past one that is not open, the panel leads to the others.
  const hasSidePanel = profiles.length > 0 || selectedTab?.activeSection === 'SETTINGS';
  // Built once and placed in one of two spots: before all tabs, where it outlasts a change of tab,
  // or inside the selected tab when isPanelOfTab is set.
  const sidePanel = selectedTab && hasSidePanel && screen.sidePanel && (
    <ResizableSidebar {...sidebar}>{screen.sidePanel({ tab: selectedTab, regions, chooseTable })}</ResizableSidebar>
  );

  return (
    <>
      <TabStrip />
      <div className="flex min-h-0 flex-1">
        <AppSidebar activeSection={selectedTab?.activeSection ?? ''} onSectionChange={changeSection} />
        {!screen.isPanelOfTab && sidePanel}
        {tabs.map(tab => (
          <TabPanel
            key={tab.key}
            tab={tab}
            isSelected={tab === selectedTab}
            regions={regionsOf(profiles, tab.profileName)}
            chooseTable={chooseTable}
            updatesManager={updatesManager}
            isFilteringUIVisible={isFilteringUIVisible}
            sidePanel={tab === selectedTab && screen.isPanelOfTab && sidePanel}
            authView={
              tab === selectedTab && !isOpen && profile && <ProfileAuthView tabKey={tab.key} profile={profile} />
            }
          />
        ))}
      </div>
      {selectedTab?.mfaDetails && (
        <MfaPrompt
          profileName={selectedTab.profileName}
          details={selectedTab.mfaDetails}
          onReloadProfile={onReloadProfile}
        />
      )}
    </>
  );
}

/**
 * One shared array instead of a new one per call. A fresh empty array would count as a changed
 * prop and defeat the memo of TabPanel.
 */
const NO_REGIONS: RegionRecord[] = [];

/**
 * Each tab gets the regions of its own profile, not those of the selected one. A tab without a
 * profile, or with one that has left the list, gets the shared empty array.
 */
function regionsOf(profiles: readonly ProfileRecord[], profileName: string | undefined): RegionRecord[] {
  return profiles.find(({ name }) => name === profileName)?.regions ?? NO_REGIONS;
}

/** Changes whenever something else may stand in the window: another tab or section, or a notice before the tab. */
function viewOfTab(state: TabsState): string {
  const profile = getSelectedProfile(state);
  const view = [state.selectedTabKey, getSelectedTab(state)?.activeSection];
  // Without a profile there is no status to follow, so the tab and its section are enough.
  if (!profile) return view.join();
  const isReloading = state.reloadingProfileNames.includes(profile.name);
  // A sign-in of the source changes the notice while this profile's own status may stay the same.
  // For a tab with key a, "a,SETTINGS,signed-out,false,false" then becomes
  // "a,SETTINGS,signed-out,false,true", and the keyboard is looked after again.
  const isSigningIn = ssoSourceOf(profile, state.profiles)?.isSigningIn === true;
  return [...view, profileStatusOf(profile).status, isReloading, isSigningIn].join();
}
