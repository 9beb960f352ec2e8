import { useContext, useEffect, useState } from 'react';
import { notifyError, withdrawNotice } from '../../../state/Notifications';
import { type FilteringType, type TabRecord, TabsContext } from '../../../state/tabs';
import {
  parameterScopeOf,
  readRememberedParameters,
  rememberParameters,
} from '../../query/parameters/rememberedParameters';
import type { ParameterValues } from '../../query/parameters/substituteParameters';
import { applyTemplateParameters, templateParametersOf } from '../../query/parameters/templateParameters';
import { checkFilterGroups } from '../../query/request/filterExpression';
import { executeQuery } from '../../query/run/executeQuery';
import type { QueryState } from '../../types';

/** A query that waits for the values of its parameters. */
export interface PendingQuery {
  state: QueryState;
  mode: FilteringType;
  parameters: string[];
  lastValues: ParameterValues;
  /** Of the saved query. What the user has made of it since has none. */
  name?: string | undefined;
}

export interface QueryRun {
  /** The statement of a tab that still reads must not run again. */
  isBlocked: boolean;
  /** Checks and runs what the user has filled in. */
  run: () => void;
  /** Runs a query that was saved, without looking at the filters on the screen. */
  start: (state: QueryState, mode: FilteringType) => void;
  pending: PendingQuery | undefined;
  /** Runs the query that waits; without values it is given up. */
  finish: (values?: ParameterValues) => void;
}

interface QueryRunOptions {
  tab: TabRecord;
  state: QueryState;
  mode: FilteringType;
  /** The statements of an earlier run are still at work. */
  isBatchRunning: boolean;
  /** Is given the statements that must not run before the user has agreed. */
  onStatementBatch: (statements: string[]) => void;
}

/** Runs the queries of a tab and asks for the values of their parameters first. */
export function useQueryRun({ tab, state, mode, isBatchRunning, onStatementBatch }: QueryRunOptions): QueryRun {
  const { dispatch } = useContext(TabsContext.storeContext);
  const [pending, setPending] = useState<PendingQuery>();
  const isBlocked = mode === 'SQL' && (tab.isDataLoading || tab.isStreaming === true || isBatchRunning);

  function execute(filled: QueryState, filledMode: FilteringType, typed = filled) {
    executeQuery(tab, filled, filledMode, dispatch, { typed, onStatementBatch });
  }

  function start(query: QueryState, queryMode: FilteringType, name = query.favoriteName) {
    const parameters = templateParametersOf(query, queryMode);
    if (parameters.length === 0) return execute(query, queryMode);
    const lastValues = readRememberedParameters(parameterScopeOf(query, tab));
    setPending({ state: query, mode: queryMode, parameters, lastValues, name });
  }

  const groups = checkFilterGroups(state.filterExpressions);
  const problem = mode === 'SIMPLE' && !groups.balanced ? groups.message : undefined;
  useEffect(() => (problem ? () => withdrawNotice('error', problem) : undefined), [problem]);

  function run() {
    if (isBlocked) return;
    if (problem) notifyError(problem, 'Cannot run filters', undefined, problem);
    else start(state, mode, '');
  }

  function finish(values?: ParameterValues) {
    setPending(undefined);
    if (!pending || !values) return;
    rememberParameters(parameterScopeOf(pending.state, tab), values);
    execute(applyTemplateParameters(pending.state, values, pending.mode), pending.mode, pending.state);
  }

  return { isBlocked, run, start, pending, finish };
}
