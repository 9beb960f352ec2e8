import { type Item, library, type Store, type TableRecord } from './dynalite';

/** One write, as the stream of its table tells it. */
export interface Change {
  streamArn: unknown;
  table: TableRecord;
  before?: Item;
  after?: Item;
  /** Seconds since the epoch. */
  time: number;
}

const journals = new WeakMap<Store, TableJournal>();

/** The library's own function, which every write calls with the item as it was and as it will be. */
export const updateIndexes = library.updateIndexes;
library.updateIndexes = (store, table, before, after, callback) => {
  journals.get(store)?.add(table, before, after);
  updateIndexes(store, table, before, after, callback);
};

/** What the library forgets about its writes. */
export class TableJournal {
  /** The changes of all tables that have a stream, oldest first. */
  readonly changes: Change[] = [];
  /** Where the shards of all streams were split, as places in the changes. */
  readonly splits: number[] = [];
  readonly #sizes = new Map<string, { ItemCount: number; TableSizeBytes: number }>();

  constructor(store: Store) {
    journals.set(store, this);
  }

  sizeOf(tableName: string): { ItemCount: number; TableSizeBytes: number } {
    return this.#sizes.get(tableName) ?? { ItemCount: 0, TableSizeBytes: 0 };
  }

  forget(tableName: string): void {
    this.#sizes.delete(tableName);
  }

  add(table: TableRecord, before: Item | undefined, after: Item | undefined): void {
    const { ItemCount, TableSizeBytes } = this.sizeOf(table.TableName);
    const bytesOf = (item: Item | undefined): number => (item ? library.itemSize(item) : 0);
    this.#sizes.set(table.TableName, {
      ItemCount: ItemCount + (after ? 1 : 0) - (before ? 1 : 0),
      TableSizeBytes: TableSizeBytes + bytesOf(after) - bytesOf(before),
    });
    if (!table.StreamSpecification || JSON.stringify(before) === JSON.stringify(after)) return;
    const change = { streamArn: table.LatestStreamArn, table, time: Date.now() / 1000 };
    this.changes.push({ ...change, ...(before && { before }), ...(after && { after }) });
  }
}
