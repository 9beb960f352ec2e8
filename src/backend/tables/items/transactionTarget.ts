import type { TransactWriteEntry } from '../../../shared/protocol/tables';
import { parseTablePath, tablePathOf } from '../../../shared/text/tablePath';
import type { Item } from '../../../shared/values';

/** What a write is about: a whole new item, or the one with the key. */
export interface WriteTarget {
  tablePath: string;
  TableName: string;
  Item?: Item;
  Key?: Item;
}

/** The target of one entry of a transaction, which runs in the profile and region of the path. */
export function transactionTarget(
  tablePath: string,
  { Put, Update, Delete, ConditionCheck }: TransactWriteEntry,
): WriteTarget | undefined {
  const write = Put ?? Update ?? Delete ?? ConditionCheck;
  if (!write) return undefined;
  return { ...write, tablePath: tablePathOf({ ...parseTablePath(tablePath), tableName: write.TableName ?? '' }) };
}
