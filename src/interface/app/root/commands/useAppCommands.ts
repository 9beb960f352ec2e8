/*
 * Ties menu commands to the tabs store, the theme and the AWS Console. The handlers that need
 * state ask the store for it when a command arrives, so they act on the tab selected at that
 * moment and not on the one last drawn.
 */
import { useContext } from 'react';
import { getSelectedTab, TabsContext } from '../../../state/tabs';
import { setUserTheme } from '../../../utils/theme';
import { useCommand } from '../../../utils/useCommand';
import { useIpcListener } from '../../../utils/useIpcListener';
import { requestProfileReload } from '../session/profileReload';
import { openTableInAwsConsole } from './openTableInAwsConsole';

/** The commands that concern the program as a whole. */
export function useAppCommands(): void {
  const store = useContext(TabsContext.storeContext);
  const { dispatch } = store;

  useIpcListener('UI/TOGGLE_DARK_MODE', () => {
    const isDark = !store.getState().isDarkModeEnabled;
    // Theme and store get the same isDark to stay in step: with dark mode on it is false, which
    // sets "light" here and false below.
    setUserTheme(isDark ? 'dark' : 'light');
    dispatch({ type: 'SET_DARK_MODE', isDark });
  });
  useIpcListener('UI/RELOAD_PROFILES', () => dispatch({ type: 'PROFILES_REQUEST' }));
  useCommand('UI/RELOAD_PROFILE', () => {
    requestProfileReload(store, getSelectedTab(store.getState())?.profileName ?? '');
  });
  useCommand('UI/OPEN_TABLE_IN_AWS', () => openTableInAwsConsole(store.getState()));
  // A failure to try the handling of failures with.
  useIpcListener('UI/ERROR', () => {
    throw new Error();
  });
}
