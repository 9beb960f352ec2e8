import type { Members } from '../awsCall';
import { called, type Item, library, runAction, type Store, type TableRecord, validate } from './dynalite';
import { TableJournal } from './TableJournal';

export type TableOperation = (input: Members) => Members | Promise<Members>;

/** The tables of one account in one region, kept in memory. */
export class TableEngine {
  readonly store: Store;
  readonly journal: TableJournal;

  constructor(readonly place: { accountId: string; region: string }) {
    // New states show at once; a test that needs a slow table scripts DescribeTable.
    this.store = library.create({ createTableMs: 0, updateTableMs: 0, deleteTableMs: 0 });
    this.journal = new TableJournal(this.store);
    this.store.tableDb.awsAccountId = place.accountId;
    this.store.tableDb.awsRegion = place.region;
  }

  async run(operation: string, input: Members): Promise<Members> {
    return runAction(this.store, operation, validate(this.store, operation, input));
  }

  async table(name: string): Promise<TableRecord> {
    return called(callback => this.store.getTable(name, false, callback));
  }

  async saveTable(table: TableRecord): Promise<void> {
    await called<void>(callback => this.store.tableDb.put(table.TableName, table, callback));
  }

  /** The stored item with the same key as this item or key. */
  async storedItem(tableName: string, item: Item): Promise<Item | undefined> {
    const Key = keyOf(item, await this.table(tableName));
    const { Item: found } = await this.run('GetItem', { TableName: tableName, Key, ConsistentRead: true });
    return found as Item | undefined;
  }

  async items(tableName: string): Promise<Item[]> {
    return this.store.db.values({ gte: `item-${tableName}~`, lt: `item-${tableName}~\xFF` }).all();
  }

  async close(): Promise<void> {
    await called<void>(callback => this.store.db.close(callback));
  }
}

/** The members of an item that make its key. */
export function keyOf(item: Item, table: TableRecord): Item {
  return Object.fromEntries(
    table.KeySchema.flatMap(({ AttributeName: name }) => (item[name] ? [[name, item[name]]] : [])),
  );
}
