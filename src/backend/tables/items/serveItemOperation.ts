import type { ItemOperation, ItemWriteOutput } from '../../../shared/protocol/tables';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { withConflictItemReturn, withOldItemReturn } from '../../connections/table/returnedItems';
import { storedItemOf } from '../conflictReport/decodeStoredItem';
import { toDynamoOperationError } from '../conflicts';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { addConflictItem } from './addConflictItem';
import { requireSameTable } from './requireSameTable';
import { runItemTransaction, withToken } from './runItemTransaction';
import { writeOutcomeOf } from './writeOutcome';

/**
 * Carries out one change of an item, or one transaction, and gives its result. Never fails: what goes wrong becomes the
 * result's `error`.
 */
export function serveItemOperation(store: TableFinder) {
  return serveTable('ITEM_OPERATION_REQUEST', store, {
    accepts: {
      id: 'text',
      place: 'text?',
      operationType: 'text',
      params: 'record',
      // The page gets these back as they are.
      startDate: 'any',
      isLoading: 'any',
      error: 'any',
      source: 'any',
      madeAmong: 'any',
      keyChange: 'any',
      isInsert: 'any',
      replaces: 'any',
      undoOf: 'any',
      undoForce: 'any',
      batchId: 'any',
    },
    // New keys may belong to another account, so the table is looked at again before the write is.
    isRepeatable: true,
    notLoaded: tablePath => `Table ${tablePath} is no longer available. Reload the profile and retry.`,
    echo: askForItems,
    run: async (table, operation) => {
      try {
        await requireSameTable(table, operation);
        return { result: await write(store, table, operation), endDate: currentTime() };
      } catch (failure) {
        if (failure instanceof Error) await addConflictItem(table, operation, failure);
        throw failure;
      }
    },
    fail: (failure, { operationType, params }) => {
      const storedItem = storedItemOf(failure);
      const error = { ...toDynamoOperationError(failure, operationType, params), outcome: writeOutcomeOf(failure) };
      return { error, ...(storedItem && { storedItem }), endDate: currentTime() };
    },
  });
}

/** Lets the answer bring the old item, or the one that made a condition fail. */
function askForItems(operation: ItemOperation): ItemOperation {
  const { id, operationType, params } = operation;
  const asking = withOldItemReturn(operationType, withConflictItemReturn(operationType, params));
  return { ...operation, params: 'TransactItems' in asking ? withToken(id, asking) : asking } as ItemOperation;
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
    case 'TRANSACT_WRITE_ITEMS':
      return runItemTransaction(store, table, operation, operation.params);
    default: {
      const { operationType }: { operationType: string } = operation;
      throw new Error(`Unsupported operationType ${operationType} in ITEM_OPERATION_REQUEST`);
    }
  }
}

function currentTime(): string {
  return Date.now().toFixed(2);
}
