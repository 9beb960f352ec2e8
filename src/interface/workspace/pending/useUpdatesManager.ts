import { useContext, useEffect, useMemo } from 'react';
import type { ChannelClient } from '../../platform';
import { ItemOperationsContext } from '../../state/operations';
import { TabsContext } from '../../state/tabs';
import { ItemHistoryContext, type ItemHistoryStore } from '../history/ItemHistoryContext';
import type { UpdatesManager } from '../types';
import { createUpdatesManager } from './createUpdatesManager';

/** The one manager of the window's writes. It must live as long as the window: the answers to writes come to it. */
export function useUpdatesManager(channel: ChannelClient, historyStore?: ItemHistoryStore): UpdatesManager {
  const tabs = useContext(TabsContext.storeContext);
  const queue = useContext(ItemOperationsContext.storeContext);
  const sharedHistory = useContext(ItemHistoryContext);
  const history = historyStore ?? sharedHistory;
  const manager = useMemo(
    () => createUpdatesManager({ channel, tabs, queue, history }),
    [channel, tabs, queue, history],
  );
  useEffect(() => manager.listen(), [manager]);
  return manager;
}
