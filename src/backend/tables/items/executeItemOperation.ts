/*
 * Turns one requested write into one result that carries the operation's own fields plus either
 * `result` or `error`, and the time it ended. The table is looked up by path, the parameters are
 * extended to ask for items back, and `write` picks the client call by operation type. A
 * transaction takes two more steps before it is sent: its entries are encoded as a check, and its
 * old items are read.
 */
import type { ItemOperation, ItemOperationResult, ItemWriteOutput } from '../../../shared/protocol/tables';
import { withCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { encodeEach } from '../client/losslessRequests';
import { toDynamoOperationError, withConflictItemReturn, withOldItemReturn } from '../conflicts';
import type { DynamoTable } from '../DynamoTable';
import { tableNotFoundError } from '../dataRequestError';
import { readTransactionOldItems } from './readTransactionOldItems';

type Tables = Pick<ProfileStore, 'getTableByPath'>;

/** Carries out one change of an item, or one transaction. Never fails: what goes wrong becomes the result's `error`. */
export async function executeItemOperation(store: Tables, operation: ItemOperation): Promise<ItemOperationResult> {
  const { tablePath, operationType } = operation;
  const table = store.getTableByPath(tablePath);
  if (!table) {
    const error = tableNotFoundError(`Table ${tablePath} is no longer available. Reload the profile and retry.`);
    return { ...operation, error, endDate: currentTime() };
  }
  // Still the plain operation if `askForItems` throws, so the catch has parameters to report in
  // either case.
  let sent = operation;
  try {
    sent = askForItems(operation);
    // Awaited here so that a rejected write ends in the catch below and not at the caller.
    const result = await write(store, table, sent);
    return { ...sent, result, endDate: currentTime() };
  } catch (failure) {
    const error = toDynamoOperationError(failure, operationType, sent.params);
    return { ...sent, error, endDate: currentTime() };
  }
}

/** Lets the answer bring the old item, or the one that made a condition fail. */
function askForItems<Operation extends ItemOperation>(operation: Operation): Operation {
  const { operationType, params } = operation;
  return {
    ...operation,
    params: withOldItemReturn(operationType, withConflictItemReturn(operationType, params)),
  };
}

async function write(store: Tables, table: DynamoTable, operation: ItemOperation): Promise<ItemWriteOutput> {
  const client = withCredentialRefresh(table);
  switch (operation.operationType) {
    case 'PUT':
      return client.put(operation.params);
    case 'DELETE':
      return client.delete(operation.params);
    case 'UPDATE':
      return client.update(operation.params);
    case 'TRANSACT_WRITE':
    case 'TRANSACT_WRITE_ITEMS': {
      const { tablePath, params } = operation;
      // Values that cannot be stored must be noticed before anything is sent.
      for (const entry of params.TransactItems) encodeEach(entry);
      // Has to come before the write, which may replace or delete these items. If it throws, the
      // transaction is not sent.
      const oldItems = await readTransactionOldItems(store, tablePath, params);
      return { ...(await client.transactWrite(params)), oldItems };
    }
    // The type has no cases left here, so the annotation makes the name readable again for a value
    // that only turns up at run time.
    default: {
      const { operationType }: { operationType: string } = operation;
      throw new Error(`Unsupported operationType ${operationType} in ITEM_OPERATION_REQUEST`);
    }
  }
}

/**
 * Milliseconds since 1970 as text, such as `1700000000000.00`; the decimals are zeros, as
 * `Date.now()` gives whole numbers.
 */
function currentTime(): string {
  return Date.now().toFixed(2);
}
