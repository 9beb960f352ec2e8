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

/** The keys of items that the table did not hold before the write. */
export function addedKeys(write: ItemOperation): Item[] {
  if (write.keyChange) return [write.keyChange.newKey];
  return write.operationType === 'PUT' && (write.isInsert || write.undoOf) ? [write.params.Item] : [];
}
