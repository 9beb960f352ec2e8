/*
 * Holds a batch of PartiQL statements until the user confirms it, then sends it and spreads the
 * outcome. A non-empty `statements` means that a question is open. After `confirm` has set the
 * list, `runPartiqlBatch` sends it as one request, stores the result on the tab, notifies the
 * user, records history and refetches the tables that may have changed.
 */
import { useContext, useState } from 'react';
import { writtenTablePaths } from '../../../../shared/text/statementTables';
import { platform } from '../../../platform';
import { notifyError, notifySuccess } from '../../../state/Notifications';
import { doTableWork } from '../../../state/tableWork';
import { getSelectedTab, refetchTables, type TabRecord, TabsContext } from '../../../state/tabs';
import { randomId } from '../../../utils/randomId';
import { isPerhapsApplied } from '../../query/run/isPerhapsApplied';
import { summarizeBatchResult } from '../../query/run/summarizeBatchResult';
import { recordQueryHistory } from '../../query/saved/queryHistory';
import { QueryStateContext } from '../../query/state/QueryStateContext';

const FAILURE_TITLE = 'PartiQL statements failed';
/**
 * One shared array, so resetting twice is no change of state, and PartiqlBatchConfirm, which
 * compares lists by identity, sees the same list.
 */
const NO_STATEMENTS: string[] = [];

/** The statements that wait for the user's word, and their run. */
export function useStatementBatch({ key: tabKey, tablePath }: TabRecord) {
  const tabs = useContext(TabsContext.storeContext);
  const query = useContext(QueryStateContext.storeContext);
  const [statements, setStatements] = useState(NO_STATEMENTS);
  const [isRunning, setRunning] = useState(false);

  async function execute(asTransaction: boolean): Promise<void> {
    // Read before the request, since the user may edit the query while it runs, and the history
    // should hold what was sent.
    const { sqlQuery } = query.getState();
    // That of the statements before would stay if no answer came.
    tabs.dispatch({ type: 'SET_PARTIQL_RESULT', tabKey });
    const requestId = randomId(1);
    const mode = asTransaction ? 'transaction' : 'sequential';
    const payload = { tablePath, statements, requestId, mode } as const;
    const send = () => platform.channelClient.invoke('EXECUTE_STATEMENT_REQUEST', payload);
    // A batch that only reads yields no written table and is sent without being registered as
    // table work.
    const [writtenTable] = writtenTablePaths(statements, tablePath);
    const response = await (writtenTable ? doTableWork('statements', writtenTable, send) : send());
    const { results } = response;
    // The tab may be closed by now.
    if (getSelectedTab(tabs.getState(), tabKey)?.tablePath === tablePath) {
      // With 5 statements and 3 results, the last 2 are kept as not run. Without a `failedIndex`
      // none are listed so.
      const notRun = response.failedIndex === undefined ? [] : statements.slice(results.length);
      tabs.dispatch({
        type: 'SET_PARTIQL_RESULT',
        tabKey,
        result: { requestId, response, notRun, executedAt: Date.now() },
      });
    }
    const { ok, text } = summarizeBatchResult(response);
    if (ok) notifySuccess(text);
    else notifyError(text, FAILURE_TITLE);
    // Without any result, the query is not added to the history.
    if (results.length > 0) recordQueryHistory({ tablePath, sqlQuery, filteringType: 'SQL' });
    // Statements that were perhaps applied count as done here, because their tables may have
    // changed.
    const done = results.filter(result => result.ok || isPerhapsApplied(result, response));
    const written = writtenTablePaths(
      done.map(({ statement }) => statement),
      tablePath,
    );
    // The tab's own table is refetched along with the written ones, even if all writes went to
    // another table.
    if (written.length > 0) refetchTables(tabs, [tablePath, ...written]);
  }

  async function runPartiqlBatch({ asTransaction }: { asTransaction: boolean }): Promise<void> {
    if (statements.length === 0 || isRunning) return;
    setRunning(true);
    try {
      await execute(asTransaction);
    } catch (error) {
      notifyError(error, FAILURE_TITLE);
    } finally {
      // Runs after success and failure alike, so the dialog closes either way and a repeat needs a
      // new confirmation.
      setRunning(false);
      setStatements(NO_STATEMENTS);
    }
  }

  return {
    statements,
    isRunning,
    /** Asks the user about the statements. */
    confirm: setStatements,
    // Only empties the list; a request already on its way is not stopped.
    cancel: () => setStatements(NO_STATEMENTS),
    runPartiqlBatch,
  };
}
