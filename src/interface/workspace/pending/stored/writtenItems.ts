import type { ItemOperation, ItemWriteOutput } from '../../../../shared/protocol/tables';
import { parseTablePath } from '../../../../shared/text/tablePath';
import type { Item } from '../../../../shared/values';
import { pendingImageOf } from '../pendingImageOf';

/** What the answer to a write tells of one item. */
export interface WrittenItem {
  /** Has the key, and may be the whole item. */
  key: Item;
  /** Absent when the item is new. */
  before: Item | undefined;
  /** Absent when the item was deleted. */
  after: Item | undefined;
}

/** None for a write that failed, and for a change of an item of which nothing else is known. */
export function writtenItemsOf(answer: ItemOperation & { result?: ItemWriteOutput | undefined }): WrittenItem[] {
  const { error, operationType, result, tablePath, params } = answer;
  if (error) return [];
  if ('TransactItems' in params) {
    const { tableName } = parseTablePath(tablePath);
    return params.TransactItems.flatMap(({ Put, Delete }, index): WrittenItem[] => {
      const before = result?.oldItems?.[index]?.Item;
      if (Put?.TableName === tableName) return [{ key: Put.Item, before, after: Put.Item }];
      return Delete?.TableName === tableName ? [{ key: Delete.Key, before, after: undefined }] : [];
    });
  }
  const before = result?.Attributes;
  if (operationType === 'UPDATE' && !before) return [];
  const key = 'Item' in params ? params.Item : params.Key;
  return [{ key, before, after: operationType === 'DELETE' ? undefined : pendingImageOf(answer, before) }];
}
