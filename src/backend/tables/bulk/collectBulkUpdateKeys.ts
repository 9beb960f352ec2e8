import type { BulkUpdateSource } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { retryWithBackoff } from '../retry';
import type { KeysToUpdate } from './KeysToUpdate';

const MAX_KEYS = 100_000;
const MAX_PAGES = 10_000;

interface CollectOptions {
  into: KeysToUpdate;
  /** Ends the collection; what was found so far is given. */
  signal: AbortSignal;
  onFound: (count: number) => void;
}

export interface CollectedKeys {
  keys: Item[];
  /** The source was not read to its end. */
  isPartial: boolean;
}

/** Finds the keys of all items that a Scan or a Query matches. */
export async function collectBulkUpdateKeys(
  table: DynamoTable,
  { operationType, params, maxItems = MAX_KEYS }: BulkUpdateSource,
  { into, signal, onFound }: CollectOptions,
): Promise<CollectedKeys> {
  // The size of a page in the grid says nothing about what is to be updated.
  const { Limit, ExclusiveStartKey, ...request } = { ...params, TableName: table.tableName };
  const cap = Math.max(1, Math.min(MAX_KEYS, maxItems));
  let start: Item | undefined;
  let pages = 0;
  do {
    const input = { ...request, ExclusiveStartKey: start };
    const read = () => (operationType === 'QUERY' ? table.query(input, signal) : table.scan(input, signal));
    const page = await untilAborted(signal, read);
    if (!page) break;
    into.add(page.Items);
    onFound(Math.min(into.size, cap));
    start = page.LastEvaluatedKey;
    pages += 1;
  } while (start && into.size < cap && pages < MAX_PAGES);
  return { keys: into.first(cap), isPartial: start !== undefined || into.size > cap };
}

/** Gives nothing when the signal came first. */
async function untilAborted<Page>(signal: AbortSignal, read: () => Promise<Page>): Promise<Page | undefined> {
  try {
    return await retryWithBackoff(read, { signal });
  } catch (failure) {
    if (signal.aborted) return undefined;
    throw failure;
  }
}
