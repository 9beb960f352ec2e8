import { isWriteStatement, splitPartiqlStatements } from '../../../shared/text/partiql';
import type { TabsAction } from './actions';
import { defaultScanRequest, lastReadOf } from './selectors';
import type { TabRecord, TabsState } from './types';

type Dispatch = (action: TabsAction) => void;

/**
 * Reads the tab's rows again, whatever has been typed into its filters since; the beginning of its table when its last
 * request cannot be repeated.
 */
export function refetchLastQuery(tab: TabRecord, dispatch: Dispatch, isConsistent?: true): void {
  const last = lastReadOf(tab);
  const isRepeatable = last.sql === undefined ? last.params !== undefined : isSingleRead(last.sql);
  const params = isRepeatable ? last : defaultScanRequest(tab);
  dispatch({ type: 'FETCH_DATA_REQUEST', params: isConsistent ? { ...params, isConsistent } : params });
}

/**
 * The same for every tab that shows rows of these tables. Needed after writes that do not come from the grid: an ordinary
 * read may miss them for a second.
 */
export function refetchTables(
  { getState, dispatch }: { getState: () => TabsState; dispatch: Dispatch },
  tablePaths: readonly string[],
): void {
  for (const tab of getState().tabs) {
    if (tab.data && tablePaths.includes(tab.tablePath)) refetchLastQuery(tab, dispatch, true);
  }
}

function isSingleRead(sql: string): boolean {
  const [statement, ...others] = splitPartiqlStatements(sql);
  return statement !== undefined && others.length === 0 && !isWriteStatement(statement);
}
