import { useCallback, useContext } from 'react';
import { getSelectedTab, type ProfileRecord, type RegionRecord, type TabSection, TabsContext } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import type { UpdatesManager } from '../../workspace';
import { sectionScreens } from '../screens';
import { MfaPrompt } from './authentication/MfaPrompt';
import { ProfileAuthView } from './authentication/ProfileAuthView';
import type { ProfileAuthentication } from './authentication/useProfileAuthentication';
import { AppSidebar } from './sections/AppSidebar';
import { ResizableSidebar } from './sections/ResizableSidebar';
import { useSidebarWidth } from './sections/useSidebarWidth';
import { TabStrip } from './strip/TabStrip';
import { TabPanel } from './TabPanel';
import { useTabCommands } from './useTabCommands';

export interface AppTabsProps {
  authentication: ProfileAuthentication;
  /** Absent until its code has come. */
  updatesManager: UpdatesManager | undefined;
  isFilteringUIVisible: boolean;
  onReloadProfile: (profileName: string, mfaCode?: string) => void;
}

/** Everything below the header. The tabs stay as they are while others are in front of them. */
export function AppTabs(props: AppTabsProps) {
  const { authentication, updatesManager, isFilteringUIVisible, onReloadProfile } = props;
  const { dispatch } = useContext(TabsContext.storeContext);
  const tabs = useStoreSelector(TabsContext, state => state.tabs);
  const selectedTab = useStoreSelector(TabsContext, state => getSelectedTab(state));
  const profiles = useStoreSelector(TabsContext, state => state.profiles);
  const sidebar = useSidebarWidth();
  useTabCommands();

  const changeSection = useCallback(
    (section: TabSection) => dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section }),
    [dispatch],
  );
  const chooseTable = useCallback(
    (tableKey: string) => dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey }),
    [dispatch],
  );

  const { isTabOpen } = authentication;
  const screen = sectionScreens[selectedTab?.activeSection ?? ''];
  const regions = regionsOf(profiles, selectedTab?.profileName);
  // Only the settings can be looked at without a profile.
  const hasSidePanel = isTabOpen && (profiles.length > 0 || authentication.state === 'settings');
  const sidePanel = selectedTab && hasSidePanel && screen?.sidePanel && (
    <ResizableSidebar {...sidebar}>{screen.sidePanel({ tab: selectedTab, regions, chooseTable })}</ResizableSidebar>
  );

  return (
    <>
      <TabStrip />
      <div className="flex min-h-0 flex-1">
        <AppSidebar activeSection={selectedTab?.activeSection ?? ''} onSectionChange={changeSection} />
        {!screen?.isPanelOfTab && sidePanel}
        {tabs.map(tab => (
          <TabPanel
            key={tab.key}
            tab={tab}
            isSelected={tab === selectedTab}
            regions={regionsOf(profiles, tab.profileName)}
            chooseTable={chooseTable}
            updatesManager={updatesManager}
            isFilteringUIVisible={isFilteringUIVisible}
            sidePanel={tab === selectedTab && screen?.isPanelOfTab && sidePanel}
            authView={
              tab === selectedTab && !isTabOpen && <ProfileAuthView tab={tab} authentication={authentication} />
            }
          />
        ))}
      </div>
      {selectedTab?.mfaDetails && (
        <MfaPrompt
          profileName={selectedTab.profileName}
          details={selectedTab.mfaDetails}
          setLoading={authentication.setLoading}
          onReloadProfile={onReloadProfile}
        />
      )}
    </>
  );
}

const NO_REGIONS: RegionRecord[] = [];

function regionsOf(profiles: readonly ProfileRecord[], profileName: string | undefined): RegionRecord[] {
  return profiles.find(({ name }) => name === profileName)?.regions ?? NO_REGIONS;
}
