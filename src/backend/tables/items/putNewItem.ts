import { attributeValuesEqual, type Item } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { storedItemOf } from '../conflictReport/decodeStoredItem';
import { isConditionFailure } from '../copy/toItemError';
import { type RepeatedWrite, sendInDoubt } from './sendInDoubt';

/**
 * Makes one attempt to write an item under a key that the table does not have. Gives whether the item is in the table:
 * not when the key is taken, also by somebody who took it at the same moment.
 */
export async function putNewItem(
  table: DynamoTable,
  write: RepeatedWrite & { item: Item },
  partitionKey: string,
): Promise<boolean> {
  const { item: Item } = write;
  const request = {
    TableName: table.tableName,
    Item,
    ConditionExpression: 'attribute_not_exists(#pk)',
    ExpressionAttributeNames: { '#pk': partitionKey },
  };
  try {
    await sendInDoubt([write], () => table.put(request));
    return true;
  } catch (failure) {
    if (!isConditionFailure(failure)) throw failure;
    // An earlier attempt got no answer, and yet was carried out.
    return write.isInDoubt === true && attributeValuesEqual(storedItemOf(failure), Item);
  }
}
