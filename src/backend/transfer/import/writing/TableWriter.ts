import type { Item } from '../../../../shared/values';
import type { DynamoTable } from '../../../connections/table/DynamoTable';
import { keyOfItem } from '../../../tables/items/itemKeys';
import { sendInDoubt } from '../../../tables/items/sendInDoubt';
import type { RetryOptions } from '../../../tables/retry';
import { importItemKey } from '../rows/importKeys';
import type { Connection } from './Connection';
import type { ImportEntry } from './ImportEntry';
import { settleEntries } from './settleEntries';

interface WriterOptions {
  keyNames: readonly string[];
  retry: RetryOptions;
  connection: Connection;
  onRefused(entries: readonly ImportEntry[], failure: unknown): void;
}

/** Reads and writes the items of one batch, which have different keys. */
export class TableWriter {
  constructor(
    private readonly table: DynamoTable,
    private readonly options: WriterOptions,
  ) {}

  /** Fills in what the table holds under the entries' keys. */
  readStored(entries: readonly ImportEntry[]) {
    const { table } = this;
    const { tableName: TableName } = table;
    const together = async (asked: readonly ImportEntry[]) => {
      const Keys = asked.map(entry => this.#keyOf(entry));
      // An item that was written a moment ago must not be taken for a missing one.
      const RequestItems = { [TableName]: { Keys, ConsistentRead: true } };
      const { Responses, UnprocessedKeys } = await table.batchGet({ RequestItems });
      const stored = this.#byKey(Responses[TableName]);
      for (const entry of asked) entry.stored ??= stored.get(entry.key);
      const left = this.#byKey(UnprocessedKeys[TableName]?.Keys as Item[] | undefined);
      return asked.filter(({ key }) => left.has(key));
    };
    const alone = async (entry: ImportEntry) => {
      const { Item } = await table.get({ TableName, Key: this.#keyOf(entry), ConsistentRead: true });
      entry.stored = Item;
    };
    return this.#settle(entries, { together, alone, noun: 'keys', code: 'UnprocessedKeys' });
  }

  /** Marks the entries that the table may have taken without an answer. */
  write(entries: readonly ImportEntry[]) {
    const { table } = this;
    const { tableName: TableName } = table;
    const together = async (asked: readonly ImportEntry[]) => {
      const writes = asked.map(({ item }) => ({ PutRequest: { Item: item } }));
      const { UnprocessedItems } = await sendInDoubt(asked, () =>
        table.batchWrite({ RequestItems: { [TableName]: writes } }),
      );
      const left = this.#byKey(UnprocessedItems[TableName]?.map(({ PutRequest }) => PutRequest?.Item as Item));
      return asked.filter(({ key }) => left.has(key));
    };
    const alone = (entry: ImportEntry) => sendInDoubt([entry], () => table.put({ TableName, Item: entry.item }));
    return this.#settle(entries, { together, alone, noun: 'items', code: 'UnprocessedItems' });
  }

  #settle(
    entries: readonly ImportEntry[],
    requests: Omit<Parameters<typeof settleEntries<ImportEntry>>[1], 'onRefused' | 'connection'>,
  ) {
    const { retry, connection, onRefused } = this.options;
    return settleEntries(entries, { ...requests, connection, onRefused }, retry);
  }

  #keyOf({ item }: ImportEntry): Item {
    return keyOfItem(item, this.options.keyNames);
  }

  #byKey(items: readonly Item[] = []): Map<string, Item> {
    return new Map(items.map(item => [importItemKey(item, this.options.keyNames), item]));
  }
}
