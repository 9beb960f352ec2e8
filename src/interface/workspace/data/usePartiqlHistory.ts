/*
 * Passes the outcome of a PartiQL run on to the item history. When the hook mounts or the result
 * changes, an effect turns the statements that succeeded and were no SELECT into entries and
 * dispatches them together. Each entry goes to the table that its statement names, which can
 * differ from the table of the tab.
 */
import { useContext, useEffect } from 'react';
import type { StatementResult } from '../../../shared/protocol/tables';
import { formatCount } from '../../../shared/text/countOf';
import { statementTablePath } from '../../../shared/text/statementTables';
import type { PartiqlResult, TabRecord } from '../../state/tabs';
import { ItemHistoryContext } from '../history/ItemHistoryContext';
import type { NewHistoryEntry } from '../history/itemHistoryReducer';
import { historyEntryId } from '../history/otherHalfOf';

/** Records every statement of the tab that has written something. */
export function usePartiqlHistory({ tablePath, partiqlResult }: Pick<TabRecord, 'tablePath' | 'partiqlResult'>): void {
  const { dispatch } = useContext(ItemHistoryContext);
  useEffect(() => {
    if (partiqlResult) dispatch({ type: 'RECORD', entries: entriesOf(tablePath, partiqlResult) });
  }, [dispatch, tablePath, partiqlResult]);
}

function entriesOf(tablePath: string, { requestId, executedAt, response }: PartiqlResult): NewHistoryEntry[] {
  // The index counts after filtering: of a SELECT, an UPDATE and a DELETE that all succeeded, the
  // last two get 0 and 1. The same result gives the same ids again.
  return response.results
    .filter(({ ok, kind }) => ok && kind !== 'select')
    .map((result, index) => ({
      // The history takes an id once, however often the tab is drawn anew.
      id: historyEntryId(requestId, index),
      tablePath: statementTablePath(result.statement, tablePath),
      operationType: 'PARTIQL',
      key: {},
      source: 'partiql',
      batchId: requestId,
      statement: result.statement,
      at: executedAt,
      note: noteOf(result),
    }));
}

/**
 * A count that is missing or 0 leaves out the part about returned items.
 */
function noteOf({ kind, itemsReturned }: StatementResult): string {
  const returned = itemsReturned ? ` and returned ${formatCount(itemsReturned)} item(s)` : '';
  return `PartiQL ${kind.toUpperCase()} ran${returned}. The history has no previous item of it, so this change cannot be undone from here.`;
}
