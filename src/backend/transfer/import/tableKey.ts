/*
 * Derives the names and types of a table's key attributes from its description, and words the
 * error for a table that has none.
 */
import { keyTypesOf } from '../../../shared/text/keyMapping';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import type { TableKey } from './rows/importKeys';

/** The key of a table whose description was read; fails for all others. */
export function keyOfTable({ tableDesc }: DynamoTable, tablePath: string): TableKey {
  // A missing description and an empty key schema fail alike, so a TableKey has at least one name.
  if (!tableDesc?.KeySchema?.length) throw new Error(schemaUnavailable(tablePath));
  return {
    names: tableDesc.KeySchema.map(({ AttributeName }) => AttributeName),
    types: keyTypesOf(tableDesc.AttributeDefinitions),
  };
}

export function schemaUnavailable(tablePath: string): string {
  return `Table schema is unavailable for ${tablePath}. Refresh the table and retry.`;
}
