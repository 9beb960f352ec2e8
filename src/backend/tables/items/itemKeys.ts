import type { Item } from '../../../shared/values';
import { withCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { describedTable } from '../../connections/table/describedTable';

/** The names of a table's key attributes, partition key first. Describes the table when nobody did yet. */
export async function readKeyNames(table: DynamoTable): Promise<string[]> {
  const { KeySchema } = await describedTable(withCredentialRefresh(table));
  return KeySchema.map(({ AttributeName }) => AttributeName);
}

/** The key of an item; what the item lacks is left out. */
export function keyOfItem(item: Item, keyNames: readonly string[]): Item {
  return Object.fromEntries(Object.entries(item).filter(([name]) => keyNames.includes(name)));
}
