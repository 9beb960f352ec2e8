import type { ItemOperation } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import { parseTablePath } from '../../state/tabs';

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

/** The keys of items that may have come into the grid with the write and not with a page. */
export function addedKeys(write: ItemOperation): Item[] {
  if (write.keyChange) return [write.keyChange.newKey];
  return write.operationType === 'PUT' ? [write.params.Item] : [];
}
