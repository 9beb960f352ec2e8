/*
 * Puts the header above the tabs and holds the one filter visibility that both of them read. The
 * header also gets the setter, so a change made there comes back through this component's state
 * and reaches the tabs in the same drawing.
 */
import type { UpdatesManager } from '../../workspace';
import { AppHeader } from '../header/AppHeader';
import { AppTabs } from '../tabs/AppTabs';
import { useFilterVisibility } from './commands/useFilterVisibility';

export interface WorkspaceProps {
  /** Absent until its code has come. */
  updatesManager: UpdatesManager | undefined;
  onReloadProfile: (profileName: string, mfaCode?: string) => void;
}

/** The tabs under their header. */
export function Workspace({ updatesManager, onReloadProfile }: WorkspaceProps) {
  const [isFilteringUIVisible, setFilteringUIVisible] = useFilterVisibility();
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
