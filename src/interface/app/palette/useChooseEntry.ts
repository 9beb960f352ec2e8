/*
 * Carries out a chosen entry: tables change the tabs store, while commands and links are sent over
 * the platform's channels.
 */
import { useContext } from 'react';
import { flushSync } from 'react-dom';
import { parseTablePath } from '../../../shared/text/tablePath';
import { platform } from '../../platform';
import { notifyInfo } from '../../state/Notifications';
import { getSelectedTab, pendingRegionOf, TabsContext } from '../../state/tabs';
import { focusSelectedTab } from '../tabs/focusSelectedTab';
import type { PaletteAction } from './paletteEntries';

/** Does what an entry of the palette stands for. */
export function useChooseEntry(): (action: PaletteAction, inNewTab: boolean) => void {
  const store = useContext(TabsContext.storeContext);
  const { getState, dispatch } = store;

  function openTable(tablePath: string, inNewTab: boolean): void {
    // Read from the store at the moment of choosing, not at the last render.
    const pending = pendingRegionOf(getState().profiles, tablePath);
    if (pending) notifyInfo(`Loading region ${pending.region}…`);
    const { profileName } = parseTablePath(tablePath);
    const tab = getSelectedTab(getState());
    // Without a selected tab there is nothing to change, so a new one opens even if none was asked
    // for.
    if (inNewTab || !tab) {
      dispatch({ type: 'NEW_TAB', tablePath, profileName });
      return;
    }
    // Skipped when the tab already has the profile. A tab on dev that opens prod#r2#users gets
    // both actions, the profile first.
    if (tab.profileName !== profileName) dispatch({ type: 'CHANGE_CURRENT_PROFILE_V2', profileName });
    dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: tablePath });
  }

  return (action, inNewTab) => {
    switch (action.type) {
      case 'table':
        // The tab must be rendered before the focus can move into it.
        flushSync(() => openTable(action.tablePath, inNewTab));
        return focusSelectedTab();
      case 'command':
        return platform.channelClient.send('UI', action.command);
      case 'link':
        return platform.channelClient.send('BROWSER', action.address);
    }
  };
}
