import { isWriteStatement, splitPartiqlStatements } from '../../../../shared/text/partiql';
import { notifyError } from '../../../state/Notifications';
import { type FilteringType, refetchLastQuery, type TabRecord, type TabsAction } from '../../../state/tabs';
import type { QueryState } from '../../types';
import { fillInRememberedParameters } from '../parameters/rememberedParameters';
import { checkFilterGroups } from '../request/filterExpression';
import { recordQueryHistory } from '../saved/queryHistory';
import { planQuery, type QueryPlan } from './planQuery';

type Dispatch = (action: TabsAction) => void;

export interface ExecuteQueryOptions {
  /** On unless it is switched off. */
  recordHistory?: boolean;
  /** Takes the values that were entered last. Without it the parameters must be filled in already. */
  parameters?: 'remembered';
  /** Is given the statements that the user must confirm. Without it they do not run, and the last read is repeated. */
  onStatementBatch?: (statements: string[]) => void;
}

/** Runs the query of a tab: its rows come through the central store. Tells the user when it cannot run. */
export function executeQuery(
  tab: TabRecord,
  state: QueryState,
  mode: FilteringType,
  dispatch: Dispatch,
  { recordHistory = true, parameters, onStatementBatch }: ExecuteQueryOptions = {},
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
  if (recordHistory && plan.historyEntry) recordQueryHistory(plan.historyEntry);
  // What came of earlier statements would stand over these rows as if it spoke of them.
  if (tab.partiqlResult) dispatch({ type: 'SET_PARTIQL_RESULT', tabKey: tab.key });
  dispatch({ type: 'FETCH_DATA_REQUEST', params: plan.request });
}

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
    notifyError((failure as Error).message, 'Cannot refresh');
    if (tab.lastParamsUsed) dispatch({ type: 'FETCH_DATA_REQUEST', params: tab.lastParamsUsed });
    return undefined;
  }
}

function planOrNotify(tab: TabRecord, state: QueryState, mode: FilteringType): QueryPlan | undefined {
  try {
    return planQuery(tab, state, mode);
  } catch (error) {
    notifyError(error, mode === 'QUERY' ? 'Failed to parse JSON!' : 'Invalid filter value');
    return undefined;
  }
}
