/*
 * Derives from a completed write the entries that the history records, with the key and the item
 * before and after. A single write goes to changeOf with the old attributes from its result; a
 * transaction has each of its parts recast as such a write by changeOfEntry. The item after is
 * worked out from the request, for an update by applying the expression to the old item. The
 * entries carry neither id nor time, which the reducer fills in.
 */
import type {
  ItemWrite,
  ItemWriteOutput,
  TransactionOldItem,
  TransactWriteEntry,
  UpdateRequest,
} from '../../../shared/protocol/tables';
import { parseTablePath, tablePathOf } from '../../../shared/text/tablePath';
import { applyUpdateExpression } from '../../../shared/updates';
import { type Item, keyOfItem, normalizeItem } from '../../../shared/values';
import type { HistorySource } from '../types';
import type { NewHistoryEntry } from './itemHistoryReducer';

/** A write with what the table held before it. */
export type CompletedWrite = ItemWrite & {
  tablePath: string;
  place?: string | undefined;
  id: string;
  result?: ItemWriteOutput | undefined;
  /** By default the grid. */
  source?: HistorySource | undefined;
  undoOf?: string | undefined;
};

type Change = Pick<NewHistoryEntry, 'operationType' | 'key' | 'before' | 'after' | 'afterUnknown'>;

/** What the write changed; nothing when it found nothing to change. */
export function historyEntriesFromOperation(
  write: CompletedWrite,
  keyNames: readonly string[],
  batchId?: string,
): NewHistoryEntry[] {
  const { tablePath, place, id, source = 'grid', undoOf, result } = write;
  const shared = { tablePath, source, ...(place && { place }), ...(undoOf && { undoOf }) };
  if (write.operationType === 'TRANSACT_WRITE' || write.operationType === 'TRANSACT_WRITE_ITEMS') {
    // Old items are matched by position, so parts that change nothing must stay in the list until
    // here, where they yield an empty array.
    return write.params.TransactItems.flatMap((entry, index) => {
      const change = changeOfEntry(entry, result?.oldItems?.[index], keyNames);
      // The path comes last because it has to replace the one in `shared`. Without a given batch,
      // the id of the write holds the parts together.
      return change ? { ...shared, ...change, batchId: batchId ?? id, tablePath: tablePathFor(tablePath, entry) } : [];
    });
  }
  const change = changeOf(write, result?.Attributes, keyNames);
  return change ? [{ ...shared, ...change, ...(batchId && { batchId }) }] : [];
}

function changeOf(write: ItemWrite, oldItem: Item | undefined, keyNames: readonly string[]): Change | undefined {
  const before = imageOf(oldItem);
  switch (write.operationType) {
    case 'PUT': {
      const after = imageOf(write.params.Item);
      return after && { operationType: 'PUT', key: keyOfItem(after, keyNames), before, after };
    }
    case 'DELETE':
      // Without an old item nothing was deleted, so there is no entry.
      return before && { operationType: 'DELETE', key: keyOfItem(write.params.Key, keyNames), before };
    case 'UPDATE':
      return updateOf(write.params, before, keyNames);
    default:
      return undefined;
  }
}

function updateOf(request: UpdateRequest, before: Item | undefined, keyNames: readonly string[]): Change {
  const change = { operationType: 'UPDATE' as const, key: keyOfItem(request.Key, keyNames), before };
  try {
    // The key is part of the base because an update creates an item that is missing: key {id: 2}
    // and "SET a = :a" with 1 give {id: 2, a: 1}.
    return { ...change, after: applyUpdateExpression({ ...before, ...change.key }, request) };
  } catch {
    return { ...change, afterUnknown: true };
  }
}

/** Nothing when the old item could not be read: the change could not be taken back. */
function changeOfEntry(
  { Put, Delete, Update }: TransactWriteEntry,
  old: TransactionOldItem = {},
  keyNames: readonly string[],
): Change | undefined {
  if (old.error) return undefined;
  if (Put) return changeOf({ operationType: 'PUT', params: Put }, old.Item, keyNames);
  if (Delete) return changeOf({ operationType: 'DELETE', params: Delete }, old.Item, keyNames);
  // A condition check has none of the three and ends here as undefined.
  return Update && changeOf({ operationType: 'UPDATE', params: Update }, old.Item, keyNames);
}

function imageOf(item: Item | undefined): Item | undefined {
  const image = item && normalizeItem(item);
  // An empty image counts as no item, so the write is recorded as a creation instead of a change.
  return image && Object.keys(image).length > 0 ? image : undefined;
}

/** A transaction may write to other tables beside its own. */
function tablePathFor(tablePath: string, { Put, Delete, Update }: TransactWriteEntry): string {
  const address = parseTablePath(tablePath);
  return tablePathOf({ ...address, tableName: (Put ?? Delete ?? Update)?.TableName ?? address.tableName });
}
