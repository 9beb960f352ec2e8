import { useContext, useState } from 'react';
import { isWriteStatement, splitPartiqlStatements } from '../../../../shared/text/partiql';
import { type FilteringType, lastReadOf, type RowsRequest, type TabRecord } from '../../../state/tabs';
import { wantedRowsOf } from '../../grid/rows/wantedRowsOf';
import { fillInRememberedParameters } from '../../query/parameters/rememberedParameters';
import { filterTextOf } from '../../query/request/filterTextOf';
import { planQuery } from '../../query/run/planQuery';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import type { QueryState } from '../../types';
import { ResultNote } from './ResultNote';

interface LastRead {
  requestKey?: string | undefined;
  mode: FilteringType;
  isOther: boolean;
  /** The ids of the filters that stood above it. */
  filterIds: readonly string[];
}

/**
 * For rows that were read again while another query stood above them, which the user may take for theirs. Whoever is
 * still typing does not see it come and go: only a read can bring it, the way back from SQL, or new filters in the
 * place of all others.
 */
export function OtherQueryNote({ tab }: { tab: TabRecord }) {
  const { state } = useContext(QueryStateContext);
  const { requestKey, rowsRequest, filteringType: mode = 'SIMPLE' } = tab;
  const [lastRead, setLastRead] = useState<LastRead>({ mode, isOther: false, filterIds: [] });
  // The filters may still be on their way to this table.
  const isNew = requestKey !== undefined && requestKey !== lastRead.requestKey && state.tablePath === tab.tablePath;
  // Filters that come back may long have been forgotten. A statement is only begun.
  const isBack = mode !== lastRead.mode && mode === 'SIMPLE';
  const filterIds = state.filterExpressions.map(({ id }) => id);
  const isCleared = lastRead.filterIds.length > 0 && !filterIds.some(id => lastRead.filterIds.includes(id));
  // Another tab may have run the same query with other values for its parameters since.
  const { filterExpressions, scanIndexForward, rawQuery, sqlQuery } = state;
  const lastRows = wantedRowsOf({ ...tab, rowsRequest: lastReadOf(tab) });
  const query = JSON.stringify([mode, filterExpressions, scanIndexForward, rawQuery, sqlQuery, lastRows]);
  const [ranQuery, setRanQuery] = useState('');
  const isRun = query === ranQuery || hasRun(state, tab);
  if (isRun && query !== ranQuery) setRanQuery(query);
  // With no rows, nothing moves, and "No items found" must not stand below a filter that finds some.
  const isEmpty = tab.data?.Items?.length === 0;
  const isOther = (isEmpty || isNew || isBack || isCleared || lastRead.isOther) && !isRun;
  if (isNew) setLastRead({ requestKey, mode, isOther, filterIds });
  else if (mode !== lastRead.mode || isCleared) setLastRead({ ...lastRead, mode, isOther, filterIds });
  if (!isOther || !tab.data || tab.isDataLoading || tab.error) return null;
  return (
    <ResultNote tone="warning">{describeSearch(rowsRequest)} The query in the filter bar is another one.</ResultNote>
  );
}

/** Says nothing of the rows themselves, which may have been changed since. */
export function describeSearch({
  sql,
  params,
}: Pick<NonNullable<TabRecord['rowsRequest']>, 'sql' | 'params'> = {}): string {
  if (sql !== undefined) return 'The last search was an SQL statement.';
  const filter = filterTextOf(params);
  return filter ? `The last search was for ${filter}.` : 'The last search had no filter.';
}

const isBackward = ({ params }: Pick<RowsRequest, 'params'>) => params?.ScanIndexForward === false;

/** Whether the last read of the tab was that of the filled-in query, or finds the same. */
function hasRun(state: QueryState, tab: TabRecord): boolean {
  const mode = tab.filteringType ?? 'SIMPLE';
  // Statements that write have results of their own, and the rows are read again after them.
  const statements = mode === 'SQL' ? splitPartiqlStatements(state.sqlQuery) : [];
  if (statements.length > 1 || statements.some(isWriteStatement)) return true;
  try {
    const { request } = planQuery(tab, fillInRememberedParameters(state, tab, mode), mode);
    const last = lastReadOf(tab);
    // A Query and a Scan with the same filters find the same items.
    if (mode === 'SIMPLE' && last.sql === undefined) {
      const isTurned = request.operationType === 'QUERY' && isBackward(request) !== isBackward(last);
      return filterTextOf(request.params) === filterTextOf(last.params) && !isTurned;
    }
    return wantedRowsOf({ ...tab, rowsRequest: request }) === wantedRowsOf({ ...tab, rowsRequest: last });
  } catch {
    return false;
  }
}
