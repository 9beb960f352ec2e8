import { useContext, useEffect, useEffectEvent } from 'react';
import type { UiCommand } from '../../../../shared/protocol/commands';
import { platform } from '../../../platform';
import { TabsContext } from '../../../state/tabs';
import { isDialogOpen } from '../../../utils/isDialogOpen';
import { useCommandCheck } from './useCommandCheck';

/** They concern the program as a whole, or the dialog itself. */
const OVER_DIALOGS: ReadonlySet<UiCommand> = new Set([
  'UI/SAVE_CHANGES',
  'UI/TOGGLE_DARK_MODE',
  'UI/RESET_ALL_SETTINGS',
  'UI/ERROR',
]);

/** Has the menu of the window grey out the commands that would do nothing. */
export function useMenuOffer(): void {
  const { getState } = useContext(TabsContext.storeContext);
  const hasUse = useCommandCheck();
  const isOffered = useEffectEvent((command: UiCommand) => {
    const isCovered = isDialogOpen() || getState().isProfilesLoading;
    return hasUse(command) && (!isCovered || OVER_DIALOGS.has(command));
  });
  useEffect(() => platform.offerCommands?.(command => isOffered(command)), []);
}
