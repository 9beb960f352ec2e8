/*
 * Reads the items that a transaction is about to change with strongly consistent gets. The entries
 * are read in parallel and the records keep the order of the entries, so a caller can match them
 * by position. A failed read becomes the `error` of its own record, and the other records still
 * arrive.
 */
import type { TransactionOldItem, TransactWriteEntry, TransactWriteRequest } from '../../../shared/protocol/tables';
import { keyOfItem } from '../../../shared/values';
import { withCredentialRefresh } from '../../connections/credentials/refresh/runWithCredentialRefresh';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { toDataRequestError } from '../dataRequestError';
import { readKeyNames } from './itemKeys';
import { transactionTarget } from './transactionTarget';

type Tables = Pick<ProfileStore, 'getTableByPath'>;

/** The items that a transaction is about to change, as they are now: one record for each of its entries. */
export function readTransactionOldItems(
  store: Tables,
  tablePath: string,
  { TransactItems }: TransactWriteRequest,
): Promise<TransactionOldItem[]> {
  return Promise.all(TransactItems.map(entry => readOldItem(store, tablePath, entry)));
}

async function readOldItem(
  store: Tables,
  pathOfTransaction: string,
  entry: TransactWriteEntry,
): Promise<TransactionOldItem> {
  // A condition check changes nothing, so its record stays empty. It still takes its place, which
  // keeps the records after it at the positions of their entries.
  const target = entry.ConditionCheck ? undefined : transactionTarget(pathOfTransaction, entry);
  if (!target) return {};
  const { tablePath, TableName } = target;
  try {
    const table = store.getTableByPath(tablePath);
    if (!table) throw tableNotLoaded(TableName);
    // A put has no `Key`, so the key attributes are picked out of its new item by the table's key
    // names.
    const Key = target.Key ?? keyOfItem(target.Item ?? {}, await readKeyNames(table));
    const { Item } = await withCredentialRefresh(table).get({ TableName, Key, ConsistentRead: true });
    return { TableName, Key, Item };
  } catch (failure) {
    const { code, message } = toDataRequestError(failure);
    return { TableName, Key: target.Key, error: { code, message } };
  }
}

function tableNotLoaded(tableName: string): Error {
  const error = new Error(`Table ${tableName} is not loaded in this profile.`);
  return Object.assign(error, { code: 'TABLE_NOT_FOUND' });
}
