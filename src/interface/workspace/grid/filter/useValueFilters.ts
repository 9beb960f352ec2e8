/*
 * Turns a value from the grid into a condition of the filter bar, and either leaves it there or
 * runs it at once. Both returned functions build the new query state with withFilter before show
 * stores it and switches the tab to SIMPLE. A filter refused because the rows come from another
 * table therefore changes neither the query nor the tab.
 */
import { useContext } from 'react';
import { parseTablePath } from '../../../../shared/text/tablePath';
import type { ItemPath, LosslessValue } from '../../../../shared/values';
import { notifyInfo } from '../../../state/Notifications';
import { type TabRecord, TabsContext } from '../../../state/tabs';
import { executeQuery } from '../../query/run/executeQuery';
import { replaceQuery } from '../../query/run/typedQueries';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import { asksForAllItems, rowSourceOf } from '../../rowSource';
import type { QueryState } from '../../types';
import { addFilterRow, preferIndex } from './addFilterRow';
import { filterRowFor, type ValueFilter } from './filterRowFor';

export type ValueFilters = ReturnType<typeof useValueFilters>;

/** Filters that start from a value in the grid. They fail with a sentence for the user. */
export function useValueFilters(tab: TabRecord) {
  const { dispatch: dispatchTabs } = useContext(TabsContext.storeContext);
  const query = useContext(QueryStateContext.storeContext);

  function withFilter(filter: ValueFilter): QueryState {
    const { tableName } = rowSourceOf(tab);
    // The thrown sentence reaches the user through run in useItemMenu, which passes it to
    // notifyError.
    if (tableName !== parseTablePath(tab.tablePath).tableName) {
      throw new Error(`These rows come from table ${tableName}. Open that table to filter its items.`);
    }
    return addFilterRow(query.getState(), tab.filteringType ?? 'SIMPLE', filterRowFor(filter));
  }
  function show(state: QueryState): void {
    // Read from the tab as it was rendered, before the dispatch below makes it SIMPLE. A tab
    // without a filtering type counts as SIMPLE and gets no notice.
    const isAlone = (tab.filteringType ?? 'SIMPLE') !== 'SIMPLE' && !asksForAllItems(tab);
    if (isAlone) notifyInfo('This filter stands alone: what you searched for before is not among the filters.');
    replaceQuery(query, { type: 'SET', state });
    dispatchTabs({ type: 'SET_FILTERING_TYPE', filteringType: 'SIMPLE' });
  }

  return {
    /** Adds the condition to the filter bar, where the user goes on. */
    addFilterFromValue(path: ItemPath, value: LosslessValue | undefined, exclude: boolean): void {
      show(withFilter({ path, value, operator: exclude ? '!=' : '=' }));
    },
    /** Adds the condition and reads the items that meet it. */
    filterAtOnce(filter: ValueFilter): void {
      const state = preferIndex(withFilter(filter));
      show(state);
      // SIMPLE is passed by hand because tab still holds the filtering type of this render. The
      // state is the one just stored, so the bar shows what runs.
      executeQuery(tab, state, 'SIMPLE', dispatchTabs, { recordHistory: false, parameters: 'remembered' });
    },
  };
}
