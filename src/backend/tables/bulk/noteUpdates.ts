import type { ItemOperationResult, UpdateRequest } from '../../../shared/protocol/tables';
import type { BulkUpdateChange, BulkUpdateFailure } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { toDataRequestError } from '../dataRequestError';
import type { WriteJournal } from '../items/WriteJournal';

interface NotedUpdates {
  /** Of the update that they belong to. */
  requestId: string;
  tablePath: string;
  keyNames: string[];
  total: number;
  /** What each item is sent besides its key. */
  request: Omit<UpdateRequest, 'Key'>;
}

/** Notes updates like any other save, for a page that is gone before it has stored them. */
export function noteUpdates(journal: WriteJournal, { requestId, request, ...facts }: NotedUpdates) {
  const save = journal.begin({ ...facts, isUndo: false });
  const { tablePath } = facts;
  const operationOf = (id: string, Key: Item) => {
    const startDate = Date.now().toFixed(2);
    const write = { operationType: 'UPDATE', params: { ...request, Key } } as const;
    return { id, tablePath, ...write, source: 'bulk', batchId: requestId, isLoading: false, startDate } as const;
  };
  const note = (id: string, key: Item, answer: Pick<ItemOperationResult, 'result' | 'error'>) => {
    save.note({ ...operationOf(id, key), endDate: Date.now().toFixed(2), ...answer });
  };
  return {
    /** Must come before the update is sent. */
    start: (id: string, key: Item) => save.start(operationOf(id, key)),
    addChange: ({ id, key, before }: BulkUpdateChange) => note(id, key, { result: { Attributes: before } }),
    addFailure: (id: string, { key, error, isUnanswered }: BulkUpdateFailure) =>
      note(id, key, { error: { ...toDataRequestError(error), ...(isUnanswered && { outcome: 'unknown' }) } }),
    end: save.end,
  };
}
