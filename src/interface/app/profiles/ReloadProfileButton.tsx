/*
 * Draws the button that asks its parent to load the active profile again; the parent's flag alone
 * decides whether it spins, what it is called and whether it can be pressed.
 */
import RefreshCw from 'lucide-react/icons/refresh-cw';
import { classNames, IconButton } from '../../ui';

export interface ReloadProfileButtonProps {
  /**
   * Owned by the parent. While it is true the button is disabled, so `onReload` isn't called a
   * second time.
   */
  isReloading: boolean;
  onReload: () => void;
}

export function ReloadProfileButton({ isReloading, onReload }: ReloadProfileButtonProps) {
  return (
    <IconButton
      size="xs"
      icon={
        <RefreshCw
          aria-hidden
          className={classNames('size-4', isReloading && 'animate-[turn_900ms_300ms_linear_infinite]')}
        />
      }
      label={isReloading ? 'Reloading active profile' : 'Reload active profile'}
      tooltip={isReloading ? 'Reloading active profile...' : 'Reload active profile from AWS config and credentials'}
      tooltipPlacement="bottom"
      aria-busy={isReloading}
      isDisabled={isReloading}
      onClick={onReload}
    />
  );
}
