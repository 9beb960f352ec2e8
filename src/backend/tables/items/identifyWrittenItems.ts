import type { ItemOperation } from '../../../shared/protocol/tables';
import { keyFingerprint, keyOfItem } from '../../../shared/values';
import { singleFlight } from '../../connections/singleFlight';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { logger } from '../../logging/logger';
import { readKeyNames } from './itemKeys';
import { transactionTarget, type WriteTarget } from './transactionTarget';

type Tables = Pick<ProfileStore, 'getTableByPath'>;

/** For each operation, a text for every item that it touches. Equal texts stand for the same item. */
export async function identifyWrittenItems(store: Tables, operations: readonly ItemOperation[]): Promise<string[][]> {
  const written = operations.map(targetsOf);
  const tablePaths = [...new Set(written.flat().map(({ tablePath }) => tablePath))];
  const keyNames = await Promise.all(
    // Shared, so that a later message does not get ahead of an earlier one.
    tablePaths.map(path => singleFlight(`key names of ${path}`, () => tryToReadKeyNames(store, path))),
  );
  const keyNamesOf = new Map(tablePaths.map((path, index) => [path, keyNames[index]]));
  return written.map(items => items.map(item => identify(item, keyNamesOf.get(item.tablePath))));
}

function targetsOf(operation: ItemOperation): WriteTarget[] {
  try {
    const { tablePath, params } = operation;
    if (!('TransactItems' in params)) return [{ ...params, tablePath }];
    return params.TransactItems.flatMap(entry => transactionTarget(tablePath, entry) ?? []);
  } catch {
    // What is no operation touches nothing, and is refused when its turn comes.
    return [];
  }
}

/** Returns undefined for a table whose keys cannot be had; its writes then wait for one another. */
async function tryToReadKeyNames(store: Tables, tablePath: string): Promise<string[] | undefined> {
  try {
    const table = store.getTableByPath(tablePath);
    return table && (await readKeyNames(table));
  } catch (failure) {
    logger.warn('The key attributes of a table cannot be read', tablePath, failure);
    return undefined;
  }
}

function identify({ tablePath, Item, Key = Item }: WriteTarget, keyNames: readonly string[] = []): string {
  try {
    return `${tablePath} ${keyFingerprint(keyOfItem(Key ?? {}, keyNames))}`;
  } catch {
    // A key that cannot be stored is the key of no item.
    return tablePath;
  }
}
