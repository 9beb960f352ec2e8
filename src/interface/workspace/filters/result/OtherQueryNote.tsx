import { useContext, useState } from 'react';
import { isWriteStatement, splitPartiqlStatements } from '../../../../shared/text/partiql';
import { lastReadOf, type RowsRequest, type TabRecord } from '../../../state/tabs';
import { classNames } from '../../../ui';
import { isAwaitingOtherRows, wantedRowsOf } from '../../grid/rows/wantedRowsOf';
import { fillInRememberedParameters } from '../../query/parameters/rememberedParameters';
import { filterTextOf } from '../../query/request/filterTextOf';
import { planQuery } from '../../query/run/planQuery';
import { QueryStateContext } from '../../query/state/QueryStateContext';
import type { QueryState } from '../../types';
import { ResultNote } from './ResultNote';

/** Not while the user types in the filter bar, and late enough not to get in the way of the press that ends it. */
const CALM = classNames(
  'in-[:has([aria-label=Filters]_:focus:not(button,[type=radio]))]:hidden',
  'animate-[unfold_1ms_300ms_both] overflow-clip',
);

/**
 * For rows of another query than the one that stands above them, which the user may take for theirs. It belongs under the
 * rows, which then stay where they are.
 */
export function OtherQueryNote({ tab }: { tab: TabRecord }) {
  const { state } = useContext(QueryStateContext);
  const { rowsRequest, filteringType: mode = 'SIMPLE', data, error } = tab;
  // Another tab may have run the same query with other values for its parameters since.
  const { filterExpressions, scanIndexForward, rawQuery, sqlQuery } = state;
  const lastRows = wantedRowsOf({ ...tab, rowsRequest: lastReadOf(tab) });
  const query = JSON.stringify([mode, filterExpressions, scanIndexForward, rawQuery, sqlQuery, lastRows]);
  const [ranQuery, setRanQuery] = useState('');
  const isRun = query === ranQuery || hasRun(state, tab);
  if (isRun && query !== ranQuery) setRanQuery(query);
  // The filters may still be on their way to this table.
  const isOther = !isRun && state.tablePath === tab.tablePath;
  if (!isOther || !data || isAwaitingOtherRows(tab) || error) return null;
  return (
    // "No items found" must not stand below a filter that finds some, not even while it is typed.
    <div className={data.Items?.length ? CALM : undefined}>
      <ResultNote tone="warning">{describeSearch(rowsRequest)} The query in the filter bar is another one.</ResultNote>
    </div>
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
  const statements = splitPartiqlStatements(state.sqlQuery);
  if (mode === 'SQL' && (statements.length !== 1 || statements.some(isWriteStatement))) return true;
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
