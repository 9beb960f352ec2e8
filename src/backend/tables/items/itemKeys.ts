import { withCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { describedTable } from '../../connections/table/describedTable';

/** The names of a table's key attributes, partition key first. Describes the table when nobody did yet. */
export async function readKeyNames(table: DynamoTable): Promise<string[]> {
  const { KeySchema } = await describedTable(withCredentialRefresh(table));
  return KeySchema.map(({ AttributeName }) => AttributeName);
}
