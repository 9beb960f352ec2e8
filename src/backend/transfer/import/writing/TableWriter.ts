import type { MergingStrategy } from '../../../../shared/protocol/transfer';
import { attributeValuesEqual, type Item, keyOfItem } from '../../../../shared/values';
import type { DynamoTable } from '../../../connections/table/DynamoTable';
import { sendInDoubt } from '../../../tables/items/sendInDoubt';
import type { RetryOptions } from '../../../tables/retry';
import { importItemKey } from '../rows/importKeys';
import type { Connection } from './Connection';
import type { ImportEntry } from './ImportEntry';
import { resolveConflict } from './resolveConflict';
import { settleEntries } from './settleEntries';

interface WriterOptions {
  keyNames: readonly string[];
  strategy: MergingStrategy;
  retry: RetryOptions;
  connection: Connection;
  onRefused(entries: readonly ImportEntry[], failure: unknown): void;
}

/** Writes the items of one batch, which have different keys. */
export class TableWriter {
  constructor(
    private readonly table: DynamoTable,
    private readonly options: WriterOptions,
  ) {}

  /** Fills in what became of the entries, and marks those that the table may have taken without an answer. */
  write(entries: readonly ImportEntry[]) {
    const { retry, connection, onRefused } = this.options;
    const requests = {
      prepare: (asked: readonly ImportEntry[]) => this.#prepare(asked),
      together: (asked: readonly ImportEntry[]) => this.#writeTogether(asked),
      alone: (entry: ImportEntry) => this.#writeAlone(entry),
      connection,
      onRefused,
    };
    return settleEntries(entries, requests, retry);
  }

  async #prepare(entries: readonly ImportEntry[]): Promise<readonly ImportEntry[]> {
    if (this.#overwrites) for (const entry of entries) entry.replacement = entry.item;
    else await this.#readStored(entries);
    return entries.filter(({ isUnread, replacement }) => isUnread || replacement);
  }

  async #readStored(entries: readonly ImportEntry[]): Promise<void> {
    for (const entry of entries) entry.isUnread = true;
    const { tableName } = this.table;
    const Keys = entries.map(entry => this.#keyOf(entry));
    // An item that was written a moment ago must not be taken for a missing one.
    const RequestItems = { [tableName]: { Keys, ConsistentRead: true } };
    const { Responses, UnprocessedKeys } = await this.table.batchGet({ RequestItems });
    const stored = this.#byKey(Responses[tableName]);
    const left = this.#byKey(UnprocessedKeys[tableName]?.Keys as Item[] | undefined);
    for (const entry of entries) if (!left.has(entry.key)) this.#resolve(entry, stored.get(entry.key));
  }

  #resolve(entry: ImportEntry, stored: Item | undefined): void {
    entry.isUnread = false;
    // An attempt without an answer may have been carried out: then it is no conflict.
    if (stored && entry.isInDoubt && attributeValuesEqual(stored, entry.replacement)) return;
    entry.stored = stored;
    entry.replacement = stored ? resolveConflict(entry.item, stored, this.options.strategy) : entry.item;
  }

  async #writeTogether(entries: readonly ImportEntry[]): Promise<readonly ImportEntry[]> {
    const { tableName } = this.table;
    const ready = entries.filter(({ isUnread }) => !isUnread);
    if (ready.length === 0) return entries;
    const writes = ready.map(({ replacement: Item }) => ({ PutRequest: { Item } }));
    const { UnprocessedItems } = await sendInDoubt(ready, () =>
      this.table.batchWrite({ RequestItems: { [tableName]: writes } }),
    );
    const left = this.#byKey(UnprocessedItems[tableName]?.map(({ PutRequest }) => PutRequest?.Item as Item));
    return entries.filter(({ isUnread, key }) => isUnread || left.has(key));
  }

  async #writeAlone(entry: ImportEntry): Promise<void> {
    const { tableName: TableName } = this.table;
    if (!this.#overwrites) {
      entry.isUnread = true;
      const { Item } = await this.table.get({ TableName, Key: this.#keyOf(entry), ConsistentRead: true });
      this.#resolve(entry, Item);
    }
    const { replacement: Item } = entry;
    if (Item) await sendInDoubt([entry], () => this.table.put({ TableName, Item }));
  }

  get #overwrites(): boolean {
    return this.options.strategy === 'Overwrite Conflicts';
  }

  #keyOf({ item }: ImportEntry): Item {
    return keyOfItem(item, this.options.keyNames);
  }

  #byKey(items: readonly Item[] = []): Map<string, Item> {
    return new Map(items.map(item => [importItemKey(item, this.options.keyNames), item]));
  }
}
