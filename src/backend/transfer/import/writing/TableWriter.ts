import pLimit from 'p-limit';
import type { MergingStrategy } from '../../../../shared/protocol/transfer';
import { attributeValuesEqual, type Item, keyOfItem, type LosslessValue } from '../../../../shared/values';
import type { DynamoTable } from '../../../connections/table/DynamoTable';
import { putNewItem } from '../../../tables/items/putNewItem';
import { sendInDoubt } from '../../../tables/items/sendInDoubt';
import type { RetryOptions } from '../../../tables/retry';
import { importItemKey } from '../rows/importKeys';
import type { Connection } from './Connection';
import type { ImportEntry } from './ImportEntry';
import { type MergeStrategy, mergeUpdates } from './mergeUpdates';
import { doneOf, type Outcome, settleEach, settleTogether } from './settleEntries';

interface WriterOptions {
  keyNames: readonly string[];
  strategy: MergingStrategy;
  /** Of the requests that write one item. */
  maxRequests: number;
  retry: RetryOptions;
  connection: Connection;
  /** Told before entries are sent one by one because the service refused them together. */
  onRefused(entries: readonly ImportEntry[], failure: unknown): void;
}

/**
 * Writes the items of batches, which have different keys. What others write at the same time is lost only where the user
 * wants it overwritten: a batch takes no conditions, so the other strategies write each item on its own.
 */
export class TableWriter {
  readonly #each: Parameters<typeof settleEach>[2];
  readonly #partitionKey: string;

  constructor(
    private readonly table: DynamoTable,
    private readonly options: WriterOptions,
  ) {
    const { retry, connection, maxRequests, keyNames } = options;
    this.#each = { retry, connection, limit: pLimit(maxRequests) };
    this.#partitionKey = keyNames[0] ?? '';
  }

  /** Notes in the entries which of them met an item, and which the table may have taken without an answer. */
  write(entries: readonly ImportEntry[]): Promise<Outcome> {
    const { strategy } = this.options;
    if (strategy === 'Overwrite Conflicts') return this.#overwrite(entries);
    if (strategy === 'Skip Conflicts') return this.#addMissing(entries);
    return settleEach(entries, entry => this.#merge(entry, strategy), this.#each);
  }

  async #overwrite(entries: readonly ImportEntry[]): Promise<Outcome> {
    const send = (asked: readonly ImportEntry[]) => this.#putTogether(asked);
    const { refused, ...outcome } = await settleTogether(entries, { ...this.options, unit: 'items', send });
    const { tableName: TableName } = this.table;
    const put = (entry: ImportEntry) => sendInDoubt([entry], () => this.table.put({ TableName, Item: entry.item }));
    return refused.length > 0 ? settleEach(refused, put, this.#each) : outcome;
  }

  async #addMissing(entries: readonly ImportEntry[]): Promise<Outcome> {
    const send = (asked: readonly ImportEntry[]) => this.#findStored(asked);
    const read = await settleTogether(entries, { ...this.options, unit: 'keys', send });
    const missing = doneOf(entries, read).filter(({ conflict }) => !conflict);
    const put = async (entry: ImportEntry) => {
      if (!(await putNewItem(this.table, entry, this.#partitionKey))) entry.conflict = 'skipped';
    };
    const written = await settleEach(missing, put, this.#each);
    return { failed: [...read.failed, ...written.failed], cancelled: [...read.cancelled, ...written.cancelled] };
  }

  async #merge(entry: ImportEntry, strategy: MergeStrategy): Promise<void> {
    const { tableName: TableName } = this.table;
    const [first, ...others] = mergeUpdates(entry.item, this.options.keyNames, strategy);
    // At least a new item never stands in the table in parts.
    if (others.length > 0 && (await putNewItem(this.table, entry, this.#partitionKey))) return;
    const update = { TableName, ...first, ReturnValues: 'ALL_OLD' } as const;
    const { Attributes: stored } = await sendInDoubt([entry], () => this.table.update(update));
    // An earlier attempt got no answer, and yet has created the item.
    const isOwn = entry.isInDoubt && attributeValuesEqual(stored, entry.item);
    if (stored && !isOwn) {
      // An earlier attempt may have come as far as the others.
      const isKnownNews = entry.isInDoubt || entry.conflict === 'merged';
      const isNews = isKnownNews || Object.entries(entry.item).some(isNewTo(stored, strategy));
      entry.conflict = isNews ? 'merged' : 'skipped';
    }
    for (const other of others) await sendInDoubt([entry], () => this.table.update({ TableName, ...other }));
  }

  async #putTogether(entries: readonly ImportEntry[]): Promise<readonly ImportEntry[]> {
    const { tableName } = this.table;
    const writes = entries.map(({ item: Item }) => ({ PutRequest: { Item } }));
    const { UnprocessedItems } = await sendInDoubt(entries, () =>
      this.table.batchWrite({ RequestItems: { [tableName]: writes } }),
    );
    const left = this.#keysOf(UnprocessedItems[tableName]?.map(({ PutRequest }) => PutRequest?.Item as Item));
    return entries.filter(({ key }) => left.has(key));
  }

  /** Spares the writes that would be in vain. Gives the entries of which nothing is known. */
  async #findStored(entries: readonly ImportEntry[]): Promise<readonly ImportEntry[]> {
    const { tableName } = this.table;
    const { keyNames } = this.options;
    const names = keyNames.map((name, index) => [`#${index}`, name]);
    const request = {
      Keys: entries.map(({ item }) => keyOfItem(item, keyNames)),
      // An item that was deleted a moment ago must not count as a stored one.
      ConsistentRead: true,
      ProjectionExpression: names.map(([placeholder]) => placeholder).join(),
      ExpressionAttributeNames: Object.fromEntries(names),
    };
    const { Responses, UnprocessedKeys } = await this.table.batchGet({ RequestItems: { [tableName]: request } });
    const stored = this.#keysOf(Responses[tableName]);
    for (const entry of entries) if (stored.has(entry.key)) entry.conflict = 'skipped';
    const left = this.#keysOf(UnprocessedKeys[tableName]?.Keys as Item[] | undefined);
    return entries.filter(({ key }) => left.has(key));
  }

  #keysOf(items: readonly Item[] = []): Set<string> {
    return new Set(items.map(item => importItemKey(item, this.options.keyNames)));
  }
}

/** Whether a merge changes the attribute of the stored item. */
function isNewTo(stored: Item, strategy: MergeStrategy) {
  const isKept = strategy === 'Merge (Prefer Data in the Table)';
  return ([name, value]: [string, LosslessValue]) =>
    !Object.hasOwn(stored, name) || (!isKept && !attributeValuesEqual(stored[name], value));
}
