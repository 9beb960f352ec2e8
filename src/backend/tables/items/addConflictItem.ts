import type { ItemWrite } from '../../../shared/protocol/tables';
import { type Item, itemToAttributeValues, keyOfItem } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { readKeyNames } from './itemKeys';

type Conflict = Error & { Item?: unknown };

/**
 * Adds the stored item to a failed condition. AWS sends it along; some databases of the user's own do not, and an item
 * that has changed would look like a deleted one.
 */
export async function addConflictItem(table: DynamoTable, write: ItemWrite, failure: Conflict): Promise<void> {
  const isWanted = failure.name === 'ConditionalCheckFailedException' && !failure.Item && table.profile.endpointUrl;
  if (!isWanted || 'TransactItems' in write.params) return;
  const { TableName } = write.params;
  const stored = await readItem(table, TableName, 'Key' in write.params ? write.params.Key : write.params.Item);
  if (stored) failure.Item = itemToAttributeValues(stored);
}

/** Nothing when the item is gone or cannot be read. */
async function readItem(table: DynamoTable, TableName: string, item: Item): Promise<Item | undefined> {
  try {
    const Key = keyOfItem(item, await readKeyNames(table));
    return (await table.get({ TableName, Key, ConsistentRead: true })).Item;
  } catch {
    // The failed condition is what the user has to hear of.
    return undefined;
  }
}
