import { useContext } from 'react';
import { flushSync } from 'react-dom';
import { notifyWarning } from '../../state/Notifications';
import { getSelectedTab, type TabSection, TabsContext } from '../../state/tabs';
import { useCommand } from '../../utils/useCommand';
import { bringItemsIntoView } from '../root/commands/itemsInView';
import { useCloseTab } from './useCloseTab';

/** The commands that open, close and choose tabs and their sections. */
export function useTabCommands(): void {
  const { getState, dispatch } = useContext(TabsContext.storeContext);
  const closeTab = useCloseTab();

  useCommand('UI/NEW_TAB', () => getState().profiles.length > 0 && dispatch({ type: 'NEW_TAB' }));
  useCommand('UI/CLOSE_TAB', () => leaveFieldFor(() => closeTab(getState().selectedTabKey)));
  useCommand('UI/PREV_TAB', () => dispatch({ type: 'PREV_TAB' }));
  useCommand('UI/NEXT_TAB', () => dispatch({ type: 'NEXT_TAB' }));

  const open = (section: TabSection) => () =>
    leaveFieldFor(() => dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section }));
  useCommand('UI/TABLES', open('DATA'));
  useCommand('UI/BOOKMARKS', open('FAVORITES'));
  useCommand('UI/HISTORY', open('HISTORY'));
  useCommand('UI/SETTINGS', open('SETTINGS'));
  useCommand('UI/DESIGNER', open('DESIGNER'));
  useCommand('UI/NEW_TABLE', () => {
    // Whoever fills in the form does not want it to close.
    if (getSelectedTab(getState())?.activeSection !== 'NEW_TABLE') open('NEW_TABLE')();
  });
  useCommand('UI/FILTER_TABLES', () => {
    const section = getSelectedTab(getState())?.activeSection;
    const subject = section === 'FAVORITES' ? 'favorites' : 'tables';
    // The field is in the panel of that section.
    if (section !== 'DATA' && section !== 'FAVORITES') flushSync(open('DATA'));
    document.getElementById(`${subject}-search`)?.focus();
  });

  // A tab with a table carries these out itself.
  const askForTable = () => {
    if (!getSelectedTab(getState())?.tablePath) notifyWarning('Select a table first.');
  };
  useCommand('UI/QUERY', () => {
    const tab = getSelectedTab(getState());
    // What is read again is there to be seen.
    if (tab?.tablePath) bringItemsIntoView(tab, dispatch);
    else askForTable();
  });
  useCommand('UI/OPEN_BOOKMARK', askForTable);
  useCommand('UI/SAVE_AS/JSON', askForTable);
  useCommand('UI/SAVE_AS/CSV', askForTable);
}

/** Many fields keep what was typed once they are left. One that goes away with its screen is never told. */
function leaveFieldFor(change: () => void): void {
  const field = document.activeElement as HTMLElement | null;
  field?.blur();
  flushSync(change);
  // Perhaps no more than the panel beside it has changed.
  if (field?.isConnected && !field.closest('[hidden]')) field.focus();
}
