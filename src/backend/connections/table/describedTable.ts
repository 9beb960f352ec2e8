import type { TableDescription } from '../../../shared/protocol/tables';
import type { DynamoTable } from './DynamoTable';

/** The description that is known already, or else a fresh one. */
export async function describedTable(table: DynamoTable): Promise<TableDescription> {
  return table.tableDesc ?? (await table.describeTable()).Table;
}
