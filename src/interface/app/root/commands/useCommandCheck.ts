import { useContext } from 'react';
import type { UiCommand } from '../../../../shared/protocol/commands';
import { hasWaitingChanges, ItemOperationsContext, type ItemOperationsState } from '../../../state/operations';
import { getSelectedTab, TabsContext, type TabsState } from '../../../state/tabs';

type Condition = (tabs: TabsState, writes: ItemOperationsState) => boolean;

const hasSeveralTabs: Condition = ({ tabs }) => tabs.length > 1;

/** What commands need to have any effect. The others always have one, be it a notice that says what is missing. */
const conditions: Partial<Record<UiCommand, Condition>> = {
  'UI/NEW_TAB': ({ profiles }) => profiles.length > 0,
  'UI/CLOSE_TAB': hasSeveralTabs,
  'UI/PREV_TAB': hasSeveralTabs,
  'UI/NEXT_TAB': hasSeveralTabs,
  'UI/PAUSE': tabs => getSelectedTab(tabs)?.isStreaming === true,
  'UI/DISCARD_CHANGES': (tabs, writes) => hasWaitingChanges(writes, getSelectedTab(tabs)?.tablePath),
};

/** Tells whether a command has something to do at the moment of the call. */
export function useCommandCheck(): (command: UiCommand) => boolean {
  const tabs = useContext(TabsContext.storeContext);
  const writes = useContext(ItemOperationsContext.storeContext);
  return command => conditions[command]?.(tabs.getState(), writes.getState()) ?? true;
}
