import Plus from 'lucide-react/icons/plus';
import { memo, useContext, type WheelEvent } from 'react';
import { getSelectedTab, TabsContext, type TabsState } from '../../../state/tabs';
import { IconButton, Tabs } from '../../../ui';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { TabLabel, tabNameId } from './TabLabel';

/** Keys are made of letters and digits. */
const selectKeys = (state: TabsState) => state.tabs.map(({ key }) => key).join(' ');
const selectShownKey = (state: TabsState) => (getSelectedTab(state) ?? state.tabs[0])?.key ?? '';

/** The open tabs, as soon as there are two. It is drawn again only when a tab comes, goes or is selected. */
export const TabStrip = memo(function TabStrip() {
  const { dispatch, getState } = useContext(TabsContext.storeContext);
  const keys = useStoreSelector(TabsContext, selectKeys).split(' ');
  const selectedKey = useStoreSelector(TabsContext, selectShownKey);

  function select(tabKey: string): void {
    dispatch({ type: 'CHANGE_ACTIVE_TAB', tabKey });
    const tab = getSelectedTab(getState());
    // Asks again for the details of a table that could not be described.
    if (tab) dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: tab.tablePath });
  }

  // The strip has no bar to scroll with.
  function scroll({ currentTarget, deltaY }: WheelEvent<HTMLElement>): void {
    currentTarget.querySelector('[role="tablist"]')?.scrollBy({ left: deltaY });
  }

  if (keys.length < 2) return null;
  return (
    <div onWheel={scroll} className="flex h-[30px] shrink-0 items-stretch border-line border-b bg-panel px-2">
      <Tabs
        aria-label="Open tabs"
        items={keys.map(key => ({
          id: key,
          label: <TabLabel tabKey={key} isShown={key === selectedKey} />,
          'aria-labelledby': tabNameId(key),
        }))}
        value={selectedKey}
        onChange={select}
        className="w-auto min-w-0"
        listClassName="gap-1 overflow-x-auto border-b-0 [scrollbar-width:none] [&>[role=tab]]:mb-0 [&>[role=tab]]:h-[29px] [&>[role=tab]]:shrink-0"
      />
      <IconButton
        icon={Plus}
        label="New tab"
        size="xs"
        className="self-center"
        onClick={() => dispatch({ type: 'NEW_TAB' })}
      />
    </div>
  );
});
