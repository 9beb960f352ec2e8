import { useContext, useState } from 'react';
import { flushSync } from 'react-dom';
import { platform } from '../../../platform';
import { getSelectedTab, TabsContext } from '../../../state/tabs';
import { useCommand } from '../../../utils/useCommand';
import { areItemsInView, bringItemsIntoView } from './itemsInView';

/**
 * Whether tables show their filters, and a way to change that. The command that saves a query brings them into view:
 * the button that carries it out stands among them.
 */
export function useFilterVisibility(): [isVisible: boolean, setVisible: (isVisible: boolean) => void] {
  const { getState, dispatch } = useContext(TabsContext.storeContext);
  const [isVisible, setVisible] = useState(true);

  useCommand('UI/OPEN_BOOKMARK', () => {
    const tab = getSelectedTab(getState());
    if (!tab?.tablePath) return;
    if (isVisible && areItemsInView(tab)) return;
    // Once everybody has heard the command for the first time.
    queueMicrotask(() => {
      flushSync(() => {
        setVisible(true);
        bringItemsIntoView(tab, dispatch);
      });
      platform.channelClient.emit('UI/OPEN_BOOKMARK');
    });
  });
  return [isVisible, setVisible];
}
