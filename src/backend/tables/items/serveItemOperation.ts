import type { ItemOperation, ItemWriteOutput } from '../../../shared/protocol/tables';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { encodeEach } from '../../connections/table/losslessRequests';
import { withConflictItemReturn, withOldItemReturn } from '../../connections/table/returnedItems';
import { storedItemOf } from '../conflictReport/decodeStoredItem';
import { toDynamoOperationError } from '../conflicts';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { readTransactionOldItems } from './readTransactionOldItems';

/**
 * Carries out one change of an item, or one transaction, and gives its result. Never fails: what goes wrong becomes the
 * result's `error`.
 */
export function serveItemOperation(store: TableFinder) {
  return serveTable('ITEM_OPERATION_REQUEST', store, {
    accepts: {
      id: 'text',
      operationType: 'text',
      params: 'record',
      // The page gets these back as they are.
      startDate: 'any',
      isLoading: 'any',
      error: 'any',
      source: 'any',
      keyChange: 'any',
      isInsert: 'any',
      undoOf: 'any',
      undoForce: 'any',
    },
    notLoaded: tablePath => `Table ${tablePath} is no longer available. Reload the profile and retry.`,
    echo: askForItems,
    run: async (table, operation) => ({ result: await write(store, table, operation), endDate: currentTime() }),
    fail: (failure, { operationType, params }) => {
      const storedItem = storedItemOf(failure);
      const error = toDynamoOperationError(failure, operationType, params);
      return { error, ...(storedItem && { storedItem }), endDate: currentTime() };
    },
  });
}

/** Lets the answer bring the old item, or the one that made a condition fail. */
function askForItems(operation: ItemOperation): ItemOperation {
  const { operationType, params } = operation;
  const asking = withOldItemReturn(operationType, withConflictItemReturn(operationType, params));
  return { ...operation, params: asking } as ItemOperation;
}

async function write(store: TableFinder, table: DynamoTable, operation: ItemOperation): Promise<ItemWriteOutput> {
  switch (operation.operationType) {
    case 'PUT':
      return table.put(operation.params);
    case 'DELETE':
      return table.delete(operation.params);
    case 'UPDATE':
      return table.update(operation.params);
    case 'TRANSACT_WRITE':
    case 'TRANSACT_WRITE_ITEMS': {
      const { tablePath, params } = operation;
      // Values that cannot be stored must be noticed before anything is sent.
      for (const entry of params.TransactItems) encodeEach(entry);
      const oldItems = await readTransactionOldItems(store, tablePath, params);
      return { ...(await table.transactWrite(params)), oldItems };
    }
    default: {
      const { operationType }: { operationType: string } = operation;
      throw new Error(`Unsupported operationType ${operationType} in ITEM_OPERATION_REQUEST`);
    }
  }
}

function currentTime(): string {
  return Date.now().toFixed(2);
}
