import { useContext } from 'react';
import { isCommandAvailable } from '../../../shared/protocol/availableCommands';
import type { UiCommand } from '../../../shared/protocol/channels';
import { type TabSection, TabsContext } from '../../state/tabs';
import { useIpcListener } from '../../utils/useIpcListener';
import { isDialogOpen } from './isDialogOpen';

/** The commands that open, close and choose tabs and their sections. */
export function useTabCommands(): void {
  const { getState, dispatch } = useContext(TabsContext.storeContext);

  useTabCommand('UI/NEW_TAB', () => getState().profiles.length > 0 && dispatch({ type: 'NEW_TAB' }));
  useTabCommand('UI/CLOSE_TAB', () => dispatch({ type: 'CLOSE_TAB', tabKey: getState().selectedTabKey }));
  useTabCommand('UI/PREV_TAB', () => dispatch({ type: 'PREV_TAB' }));
  useTabCommand('UI/NEXT_TAB', () => dispatch({ type: 'NEXT_TAB' }));

  const open = (section: TabSection) => () => dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section });
  useTabCommand('UI/TABLES', open('DATA'));
  useTabCommand('UI/BOOKMARKS', open('FAVORITES'));
  useTabCommand('UI/HISTORY', open('HISTORY'));
  useTabCommand('UI/SETTINGS', open('SETTINGS'));
  useTabCommand('UI/DESIGNER', open('DESIGNER'));
  useTabCommand('UI/NEW_TABLE', open('NEW_TABLE'));
}

/** A dialog belongs to what it was opened over, which must not change behind it. */
function useTabCommand(command: UiCommand, run: () => void): void {
  useIpcListener(command, () => {
    if (isCommandAvailable(command) && !isDialogOpen()) run();
  });
}
