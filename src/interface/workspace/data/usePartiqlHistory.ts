import { useEffect, useEffectEvent, useRef } from 'react';
import type { StatementResult } from '../../../shared/protocol/tables';
import { formatCount } from '../../../shared/text/countOf';
import type { PartiqlResult, TabRecord } from '../../state/tabs';
import type { NewHistoryEntry } from '../history/itemHistoryReducer';
import { useItemHistory } from '../history/useItemHistory';
import { statementTablePath } from '../query/run/statementBatch';

/** Records every statement of the tab that has written something, once. */
export function usePartiqlHistory({ tablePath, partiqlResult }: Pick<TabRecord, 'tablePath' | 'partiqlResult'>): void {
  const { record } = useItemHistory(tablePath);
  const recordedId = useRef<string>(undefined);
  const recordWrites = useEffectEvent((result: PartiqlResult) => {
    if (recordedId.current === result.requestId) return;
    recordedId.current = result.requestId;
    record(entriesOf(tablePath, result));
  });
  useEffect(() => {
    if (partiqlResult) recordWrites(partiqlResult);
  }, [partiqlResult]);
}

function entriesOf(tablePath: string, { requestId, executedAt, response }: PartiqlResult): NewHistoryEntry[] {
  return response.results
    .filter(({ ok, kind }) => ok && kind !== 'select')
    .map(result => ({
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

function noteOf({ kind, itemsReturned }: StatementResult): string {
  const returned = itemsReturned ? ` and returned ${formatCount(itemsReturned)} item(s)` : '';
  return `PartiQL ${kind.toUpperCase()} ran${returned}. PartiQL does not return the previous item, so this change cannot be undone from here.`;
}
