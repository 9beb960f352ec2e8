import type { UpdatesManager } from '../../workspace';
import { AppHeader } from '../header/AppHeader';
import { AppTabs } from '../tabs/AppTabs';

export interface WorkspaceProps {
  /** Absent until its code has come. */
  updatesManager: UpdatesManager | undefined;
  isFilteringUIVisible: boolean;
  setFilteringUIVisible: (isVisible: boolean) => void;
  onReloadProfile: (profileName: string, mfaCode?: string) => void;
}

/** The tabs under their header. */
export function Workspace(props: WorkspaceProps) {
  const { updatesManager, isFilteringUIVisible, setFilteringUIVisible, onReloadProfile } = props;
  return (
    <>
      <AppHeader
        isFilteringUIVisible={isFilteringUIVisible}
        setFilteringUIVisible={setFilteringUIVisible}
        onReloadProfile={onReloadProfile}
      />
      <AppTabs
        updatesManager={updatesManager}
        isFilteringUIVisible={isFilteringUIVisible}
        onReloadProfile={onReloadProfile}
      />
    </>
  );
}
