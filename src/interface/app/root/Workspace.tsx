import type { UpdatesManager } from '../../workspace';
import { AppHeader } from '../header/AppHeader';
import { AppTabs } from '../tabs/AppTabs';
import { useProfileAuthentication } from '../tabs/authentication/useProfileAuthentication';

export interface WorkspaceProps {
  /** Absent until its code has come. */
  updatesManager: UpdatesManager | undefined;
  isFilteringUIVisible: boolean;
  setFilteringUIVisible: (isVisible: boolean) => void;
  onReloadProfile: (profileName: string, mfaCode?: string) => void;
}

/** The tabs under their header. Both follow the session of the profile in front. */
export function Workspace(props: WorkspaceProps) {
  const { updatesManager, isFilteringUIVisible, setFilteringUIVisible, onReloadProfile } = props;
  const authentication = useProfileAuthentication();
  return (
    <>
      <AppHeader
        isTabOpen={authentication.isTabOpen}
        isFilteringUIVisible={isFilteringUIVisible}
        setFilteringUIVisible={setFilteringUIVisible}
        onReloadProfile={onReloadProfile}
      />
      <AppTabs
        authentication={authentication}
        updatesManager={updatesManager}
        isFilteringUIVisible={isFilteringUIVisible}
        onReloadProfile={onReloadProfile}
      />
    </>
  );
}
