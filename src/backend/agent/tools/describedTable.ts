import type { TableDescription } from '../../../shared/protocol/tables';
import type { DynamoTable } from '../../connections/table/DynamoTable';

/** The description that is known already, or else a fresh one. */
export async function describedTable(table: DynamoTable): Promise<TableDescription> {
  const known = table.tableDesc;
  return known && known.KeySchema.length > 0 ? known : (await table.describeTable()).Table;
}
