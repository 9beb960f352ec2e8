/*
 * Draws the switch between the filter modes and carries the query over when the mode changes. The
 * current tab and query are read from their stores at the moment of the click, startOfMode turns
 * them into an action for the new mode, and that action is applied before the tab gets its mode.
 */
import { memo, useContext } from 'react';
import { notifyError } from '../../state/Notifications';
import { type FilteringType, getSelectedTab, TabsContext } from '../../state/tabs';
import { SegmentedControl } from '../../ui';
import { problemOf } from '../query/run/executeQuery';
import { replaceQuery } from '../query/run/typedQueries';
import { QueryStateContext } from '../query/state/QueryStateContext';
import { startOfMode } from './startOfMode';

const MODES = [
  { value: 'SIMPLE', label: 'Simple' },
  { value: 'QUERY', label: 'Query' },
  { value: 'SQL', label: 'SQL' },
] as const;

/** Chooses one of the three ways to ask for items, which starts with what the user has filled in so far. */
export const ModeSwitch = memo(function ModeSwitch({ tabKey, mode }: { tabKey: string; mode: FilteringType }) {
  const tabs = useContext(TabsContext.storeContext);
  const query = useContext(QueryStateContext.storeContext);

  function switchMode(filteringType: FilteringType) {
    const tab = getSelectedTab(tabs.getState(), tabKey);
    if (!tab) return;
    try {
      // This can throw on a filter value. It runs before either store is touched, so after an
      // error the tab keeps both its old mode and its query. Without an action only the mode
      // changes.
      const action = startOfMode(filteringType, tab, query.getState());
      if (action) replaceQuery(query, action);
      tabs.dispatch({ type: 'SET_FILTERING_TYPE', filteringType });
    } catch (error) {
      notifyError(error, 'Invalid filter value', undefined, problemOf(tab));
    }
  }

  return <SegmentedControl aria-label="Filter mode" size="xs" options={MODES} value={mode} onChange={switchMode} />;
});
