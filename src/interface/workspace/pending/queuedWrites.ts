import type { ItemOperation } from '../../../shared/protocol/tables';
import { parseTablePath } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';
import { historyEntryId, writeIdOf } from '../history/otherHalfOf';

/** The key of every item of its table that the write changes; some are whole items. */
export function keysOfWrite(write: ItemOperation): Item[] {
  switch (write.operationType) {
    case 'PUT':
      return [write.params.Item];
    case 'DELETE':
    case 'UPDATE':
      return [write.params.Key];
    default: {
      const { tableName } = parseTablePath(write.tablePath);
      return write.params.TransactItems.flatMap(({ Put, Delete, Update }) => {
        const change = Put ?? Delete ?? Update;
        if (change?.TableName !== tableName) return [];
        return [Put ? Put.Item : (change as { Key: Item }).Key];
      });
    }
  }
}

/** The keys of items that must exist already for the write to do anything. */
export function changedKeys(write: ItemOperation): Item[] {
  if (write.isInsert) return [];
  return write.keyChange ? [write.keyChange.oldKey] : keysOfWrite(write);
}

/** The item that the table does not hold before the write; also one that gets another key. */
export function addedItemOf(write: ItemOperation): Item | undefined {
  if (write.operationType === 'PUT') return write.isInsert ? write.params.Item : undefined;
  if (!write.keyChange || !('TransactItems' in write.params)) return undefined;
  return write.params.TransactItems.find(({ Put }) => Put)?.Put?.Item;
}

/** The history entries that an undo takes back: an item that had got another key has two, that of its new place first. */
export function undoneIdsOf({ undoOf = '', keyChange }: ItemOperation): string[] {
  return keyChange ? [0, 1].map(half => historyEntryId(writeIdOf(undoOf), half)) : [undoOf];
}
