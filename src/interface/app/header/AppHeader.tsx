import { memo } from 'react';
import { platform } from '../../platform';
import { classNames } from '../../ui';
import { ProfileBlock } from './ProfileBlock';
import { StatusBlock } from './StatusBlock';
import { TableActions } from './TableActions';

export interface AppHeaderProps {
  isFilteringUIVisible: boolean;
  setFilteringUIVisible: (isVisible: boolean) => void;
  onReloadProfile: (profileName: string) => void;
}

/** The bar over the tabs: whose data it is, which table, and what can be done with it. */
export const AppHeader = memo(function AppHeader({ onReloadProfile, ...filtering }: AppHeaderProps) {
  return (
    <header
      className={classNames(
        'flex h-[42px] shrink-0 select-none items-center gap-3 border-line border-b bg-panel pr-2.5 text-bar',
        // The window draws its menu button over the page.
        platform.kind === 'desktop' ? 'pl-11' : 'pl-2.5',
      )}
    >
      <ProfileBlock onReloadProfile={onReloadProfile} />
      <StatusBlock />
      <TableActions {...filtering} />
    </header>
  );
});
