import type { ItemOperation } from '../../../shared/protocol/tables';
import { tableIdOf } from '../../../shared/text/tableId';
import { isExpiredCredentialsError } from '../../connections/credentials/refresh/isExpiredCredentialsError';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { logger } from '../../logging/logger';
import { NOT_SENT } from './WriteGate';

interface ReachedTable {
  /** Where requests went, and the key that signed them. Another key may belong to another account. */
  reachedBy: string;
  id: Promise<string | undefined>;
}

const reachedTables = new WeakMap<DynamoTable, ReachedTable>();

/** Refuses a change that was made in another table of the same name than the one that the profile reaches now. */
export async function requireSameTable(table: DynamoTable, { tableId }: ItemOperation): Promise<void> {
  if (tableId === undefined) return;
  const reachedId = await reachedIdOf(table);
  if (reachedId === undefined || reachedId === tableId) return;
  const { tableName, profile } = table;
  const message = `Profile ${profile.name} reaches another table ${tableName} now than when this change was made, so nothing was sent. Point it back to make the change there, or reload it to see the other table.`;
  throw Object.assign(new Error(message), { name: 'NotSentError', code: NOT_SENT });
}

/** Asks once for each key. */
function reachedIdOf(table: DynamoTable): Promise<string | undefined> {
  const reachedBy = `${table.profile.endpointUrl} ${table.credentials?.accessKeyId}`;
  const known = reachedTables.get(table);
  if (known?.reachedBy === reachedBy) return known.id;
  const id = table.describeTable().then(
    ({ Table }) => tableIdOf(Table),
    failure => {
      reachedTables.delete(table);
      if (isExpiredCredentialsError(failure)) throw failure;
      // Who may write to a table may not always describe it. Whatever else is wrong, the write will tell.
      logger.warn('The id of a table cannot be read', table.tableName, failure);
      return undefined;
    },
  );
  reachedTables.set(table, { reachedBy, id });
  return id;
}
