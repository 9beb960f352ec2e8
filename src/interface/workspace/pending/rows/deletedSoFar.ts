import type { ItemOperation } from '../../../../shared/protocol/tables';
import type { ItemOperationsState } from '../../../state/operations';

/** The deletions in a table that have succeeded while others of the same save are still on their way. */
export function deletedSoFar({ enqueued, completed }: ItemOperationsState, tablePath: string): ItemOperation[] {
  const isOfTable = (write: ItemOperation) => write.tablePath === tablePath;
  const running = new Set(enqueued.filter(write => write.isLoading && isOfTable(write)).map(({ batchId }) => batchId));
  return completed.filter(
    ({ operationType, batchId }) => operationType === 'DELETE' && batchId !== undefined && running.has(batchId),
  );
}
