import type { ItemOperationResult, UpdateRequest } from '../../../shared/protocol/tables';
import type { BulkUpdateChange, BulkUpdateFailure } from '../../../shared/protocol/tableTools';
import { toDataRequestError } from '../dataRequestError';
import type { WriteJournal } from '../items/WriteJournal';

interface NotedUpdate {
  tablePath: string;
  keyNames: string[];
  total: number;
  /** What each item is sent besides its key. */
  request: Omit<UpdateRequest, 'Key'>;
}

/** Notes updates like any other save, for a page that is gone before it has stored them. */
export function noteUpdates(journal: WriteJournal, { request, ...facts }: NotedUpdate) {
  const save = journal.begin(facts);
  const { tablePath, total } = facts;
  let answered = 0;
  const note = (id: string, key: BulkUpdateChange['key'], answer: Pick<ItemOperationResult, 'result' | 'error'>) => {
    answered += 1;
    const now = Date.now().toFixed(2);
    const write = { operationType: 'UPDATE', params: { ...request, Key: key } } as const;
    save.note({ id, tablePath, ...write, source: 'bulk', isLoading: false, startDate: now, endDate: now, ...answer });
  };
  const failed = { error: toDataRequestError('Not updated') };
  return {
    addChange: ({ id, key, before }: BulkUpdateChange) => note(id, key, { result: { Attributes: before } }),
    addFailure: ({ key }: BulkUpdateFailure) => note('', key, failed),
    /** What has no answer by now was never sent. */
    end: () => {
      while (answered < total) note('', {}, failed);
      save.end();
    },
  };
}
