import { useContext } from 'react';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { type InitialFilters, type TabRecord, TabsContext } from '../../../state/tabs';
import { executeQuery } from '../run/executeQuery';
import { QueryStateContext } from '../state/QueryStateContext';
import { FORCE_SCAN, type QueryAction } from '../state/queryReducer';
import type { QueryHistoryEntry } from './queryHistory';
import { savedQueryState } from './savedQueryState';

/** Runs queries of the history again: in the tab where it shows their table, else in a new one. */
export function useQueryReplay(tab: TabRecord): (entry: QueryHistoryEntry) => void {
  const { dispatch } = useContext(TabsContext.storeContext);
  const query = useContext(QueryStateContext.storeContext);

  function replayHere(entry: QueryHistoryEntry): void {
    const saved = savedQueryState(filtersOf(entry), tab);
    const { filteringType, filterExpressions, usedIndex } = saved;
    const load: Record<typeof filteringType, QueryAction> = {
      SIMPLE: { type: 'SET_FILTER_EXPRESSIONS', filterExpressions, usedIndex },
      QUERY: { type: 'SET_RAW_QUERY', value: saved.rawQuery },
      SQL: { type: 'SET_SQL_QUERY', value: saved.sqlQuery },
    };
    query.dispatch(load[filteringType]);
    // The user had wanted a Scan where an index could serve.
    if (entry.sorvantaParams && !entry.usedIndex && query.getState().usedIndex) {
      query.dispatch({ type: 'USE_INDEX', indexName: FORCE_SCAN });
    }
    dispatch({ type: 'SET_FILTERING_TYPE', filteringType });
    executeQuery(tab, query.getState(), filteringType, dispatch, { recordHistory: false });
  }

  return entry => {
    const { tablePath } = entry;
    if (tablePath === tab.tablePath && tab.schema) return replayHere(entry);
    const { profileName } = parseTablePath(tablePath);
    dispatch({ type: 'NEW_TAB', tablePath, profileName, showSchema: false, initialFiltersValue: filtersOf(entry) });
  };
}

function filtersOf({ sorvantaParams, query, sqlQuery, usedIndex }: QueryHistoryEntry): InitialFilters {
  return {
    filterExpressions: sorvantaParams ?? [],
    rawQuery: query,
    sqlQuery,
    usedIndex,
    filteringType: sorvantaParams ? 'SIMPLE' : query ? 'QUERY' : 'SQL',
  };
}
