import { isWriteStatement, splitPartiqlStatements } from '../../../../shared/text/partiql';
import { notifyError, withdrawNotice } from '../../../state/Notifications';
import { type FilteringType, refetchLastQuery, type TabRecord, type TabsAction } from '../../../state/tabs';
import type { QueryState } from '../../types';
import { fillInRememberedParameters } from '../parameters/rememberedParameters';
import { checkFilterGroups } from '../request/filterExpression';
import { recordQueryHistory } from '../saved/queryHistory';
import { planQuery, type QueryPlan } from './planQuery';
import { noteKept } from './typedQueries';

type Dispatch = (action: TabsAction) => void;

export interface ExecuteQueryOptions {
  /** On unless it is switched off. */
  recordHistory?: boolean;
  /** Takes the values that were entered last. Without it the parameters must be filled in already. */
  parameters?: 'remembered';
  /** The query as it stands in the filter bar, if its parameters were filled in. */
  typed?: QueryState;
  /** Is given the statements that the user must confirm. Without it they do not run, and the last read is repeated. */
  onStatementBatch?: (statements: string[]) => void;
}

/** Runs the query of a tab: its rows come through the central store. Tells the user when it cannot run. */
export function executeQuery(
  tab: TabRecord,
  state: QueryState,
  mode: FilteringType,
  dispatch: Dispatch,
  { recordHistory = true, parameters, typed = state, onStatementBatch }: ExecuteQueryOptions = {},
): void {
  const isRefresh = parameters === 'remembered';
  if (isRefresh && mode === 'SIMPLE' && !checkFilterGroups(state.filterExpressions).balanced) {
    // The user is still setting brackets; without them the filters would find other items.
    refetchLastQuery(tab, dispatch);
    return;
  }
  const filled = isRefresh ? fillInOrRefetch(tab, state, mode, dispatch) : state;
  if (!filled) return;
  const statements = mode === 'SQL' ? splitPartiqlStatements(filled.sqlQuery) : [];
  if (statements.length > 1 || statements.some(isWriteStatement)) {
    if (onStatementBatch) onStatementBatch(statements);
    else refetchLastQuery(tab, dispatch);
    return;
  }
  const plan = planOrNotify(tab, filled, mode);
  if (!plan) return;
  withdrawNotice('error', problemOf(tab));
  noteKept(typed, mode);
  if (recordHistory && plan.historyEntry) recordQueryHistory(plan.historyEntry);
  // What came of earlier statements would stand over these rows as if it spoke of them.
  if (tab.partiqlResult) dispatch({ type: 'SET_PARTIQL_RESULT', tabKey: tab.key });
  dispatch({ type: 'FETCH_DATA_REQUEST', params: plan.request });
}

/** The subject of what is told of a query that cannot run, until one does. */
export const problemOf = ({ key }: TabRecord) => `query of ${key}`;

/** Nothing when a value was never entered: then the user is told, and the last request runs again, if there was one. */
function fillInOrRefetch(
  tab: TabRecord,
  state: QueryState,
  mode: FilteringType,
  dispatch: Dispatch,
): QueryState | undefined {
  try {
    return fillInRememberedParameters(state, tab, mode);
  } catch (failure) {
    notifyError((failure as Error).message, 'Cannot refresh', undefined, problemOf(tab));
    if (tab.lastParamsUsed) dispatch({ type: 'FETCH_DATA_REQUEST', params: tab.lastParamsUsed });
    return undefined;
  }
}

function planOrNotify(tab: TabRecord, state: QueryState, mode: FilteringType): QueryPlan | undefined {
  try {
    return planQuery(tab, state, mode);
  } catch (error) {
    const title = mode === 'QUERY' ? 'Failed to parse JSON!' : 'Invalid filter value';
    notifyError(error, title, undefined, problemOf(tab));
    return undefined;
  }
}
