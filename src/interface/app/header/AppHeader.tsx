import { memo } from 'react';
import { platform } from '../../platform';
import { TabsContext } from '../../state/tabs';
import { classNames } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { ProfileBlock } from './ProfileBlock';
import { StatusBlock } from './StatusBlock';
import { TableActions, type TableActionsProps } from './TableActions';

export interface AppHeaderProps extends TableActionsProps {
  onReloadProfile: (profileName: string) => void;
}

/** The bar over the tabs: whose data it is, which table, and what can be done with it. */
export const AppHeader = memo(function AppHeader({ onReloadProfile, ...actions }: AppHeaderProps) {
  const hasProfiles = useStoreSelector(TabsContext, state => state.profiles.length > 0);
  return (
    <header
      className={classNames(
        'flex h-[42px] shrink-0 select-none items-center gap-3 border-line border-b bg-panel pr-2.5 text-bar',
        // The window draws its menu button over the page.
        platform.kind === 'desktop' ? 'pl-11' : 'pl-2.5',
      )}
    >
      {hasProfiles && (
        <>
          <ProfileBlock onReloadProfile={onReloadProfile} />
          <StatusBlock />
        </>
      )}
      <TableActions {...actions} />
    </header>
  );
});
