import { useContext } from 'react';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { type InitialFilters, type TabRecord, TabsContext } from '../../../state/tabs';
import type { QueryState } from '../../types';
import { executeQuery } from '../run/executeQuery';
import { replaceQuery } from '../run/typedQueries';
import { QueryStateContext } from '../state/QueryStateContext';
import type { QueryHistoryEntry } from './queryHistory';
import { savedQueryState } from './savedQueryState';

/** Runs queries of the history again: in the tab where it shows their table, else in a new one. */
export function useQueryReplay(tab: TabRecord): (entry: QueryHistoryEntry) => void {
  const { dispatch } = useContext(TabsContext.storeContext);
  const query = useContext(QueryStateContext.storeContext);

  function replayHere(entry: QueryHistoryEntry): void {
    const { filteringType, rawQuery, sqlQuery, ...saved } = savedQueryState(filtersOf(entry), tab);
    const { filterExpressions, usedIndex, usableIndexes, forceScan } = saved;
    // What stands in the editors of the other modes stays there.
    const load: Record<typeof filteringType, Partial<QueryState>> = {
      SIMPLE: { filterExpressions, usedIndex, usableIndexes, forceScan },
      QUERY: { rawQuery },
      SQL: { sqlQuery },
    };
    replaceQuery(query, { type: 'SET', state: { ...query.getState(), ...load[filteringType] } });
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
    // The user may have wanted a Scan where an index could serve.
    forceScan: sorvantaParams !== undefined && !usedIndex,
    filteringType: sorvantaParams ? 'SIMPLE' : query ? 'QUERY' : 'SQL',
  };
}
