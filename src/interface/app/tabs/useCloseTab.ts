import { useCallback, useContext } from 'react';
import { ItemOperationsContext } from '../../state/operations';
import { getSelectedTab, TabsContext } from '../../state/tabs';
import { tellWaitingChanges } from './tellWaitingChanges';

/** Closes a tab. Changes of its table go on waiting, which nothing in the window may show any more. */
export function useCloseTab(): (tabKey: string) => void {
  const tabs = useContext(TabsContext.storeContext);
  const queue = useContext(ItemOperationsContext.storeContext);
  return useCallback(
    tabKey => {
      const closed = getSelectedTab(tabs.getState(), tabKey);
      tabs.dispatch({ type: 'CLOSE_TAB', tabKey });
      if (tabs.getState().tabs.some(({ tablePath }) => tablePath === closed?.tablePath)) return;
      tellWaitingChanges({ tabs, queue }, tablePath => tablePath === closed?.tablePath);
    },
    [tabs, queue],
  );
}
