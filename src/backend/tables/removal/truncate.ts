import { setTimeout as sleepFor } from 'node:timers/promises';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { Item } from '../../../shared/values';
import type { ProfileStore } from '../../connections/store/ProfileStore';
import { logger } from '../../logging/logger';
import type { BatchWriteRequest, DynamoTable } from '../DynamoTable';
import { TABLE_NOT_LOADED, toDataRequestError } from '../dataRequestError';
import { isRetryableError, retryWithBackoff } from '../retry';

const BATCH_SIZE = 25;
/** Of one batch, for the sake of what the service left undone. */
const MAX_RETRIES = 8;

const CANCELLED = { name: 'TruncateCancelled', code: 'TRUNCATE_CANCELLED', message: 'Table truncation cancelled.' };

/** The running truncations by the ids of their requests. */
const truncations = new Map<string, AbortController>();

type Sleep = (milliseconds: number, value: undefined, options: { signal: AbortSignal }) => Promise<unknown>;

/** Deletes all items of a table and keeps the table. What was deleted stays deleted when it is stopped. */
export function handleTruncateRequest(
  send: SendFunction,
  store: Pick<ProfileStore, 'getTableByPath'>,
  sleep: Sleep = sleepFor,
): Listener<'TRUNCATE_REQUEST'> {
  return async (_event, { tablePath, requestId = String(Date.now()) }) => {
    logger.info('TRUNCATE_REQUEST', tablePath, requestId);
    const table = store.getTableByPath(tablePath);
    if (!table) {
      send('TRUNCATE_RESULT', { requestId, error: TABLE_NOT_LOADED });
      return;
    }
    const control = new AbortController();
    truncations.set(requestId, control);
    try {
      await new Truncation(table, control.signal, sleep).run(progress => {
        send('TRUNCATE_RESULT', { requestId, ...progress });
      });
    } catch (failure) {
      const cancelled = control.signal.aborted;
      const { name, code = 'TRUNCATE_FAILED', message } = toDataRequestError(failure);
      const error = cancelled ? CANCELLED : { name, code, message };
      logger[cancelled ? 'info' : 'error']('Table truncation stopped', { tablePath, requestId, ...error });
      send('TRUNCATE_RESULT', { requestId, cancelled, error });
    } finally {
      // A later request with the same id may have taken the place.
      if (truncations.get(requestId) === control) truncations.delete(requestId);
    }
  };
}

export function handleTruncateCancel(): Listener<'TRUNCATE_CANCEL'> {
  return (_event, { requestId }) => {
    const control = truncations.get(requestId);
    if (!control) return;
    logger.info('TRUNCATE_CANCEL', requestId);
    control.abort();
  };
}

interface Progress {
  /** Items deleted so far. */
  done: number;
  /** Items read so far. */
  scanned: number;
  totalHint: number | undefined;
  complete?: true;
}

class Truncation {
  constructor(
    private readonly table: DynamoTable,
    private readonly signal: AbortSignal,
    private readonly sleep: Sleep,
  ) {}

  async run(report: (progress: Progress) => void): Promise<void> {
    const { KeySchema, ItemCount } = this.table.tableDesc ?? (await this.table.describeTable()).Table;
    const names = KeySchema.map(({ AttributeName }, index) => [`#key${index}`, AttributeName]);
    const keysOnly = {
      TableName: this.table.tableName,
      ProjectionExpression: names.map(([placeholder]) => placeholder).join(', '),
      ExpressionAttributeNames: Object.fromEntries(names),
    };
    const progress: Progress = { done: 0, scanned: 0, totalHint: ItemCount };
    let ExclusiveStartKey: Item | undefined;
    do {
      const page = await this.#persist(() => this.table.scan({ ...keysOnly, ExclusiveStartKey }, this.signal));
      progress.scanned += page.ScannedCount ?? page.Items.length;
      for (let start = 0; start < page.Items.length; start += BATCH_SIZE) {
        const keys = page.Items.slice(start, start + BATCH_SIZE);
        await this.#deleteKeys(keys);
        progress.done += keys.length;
        report({ ...progress });
      }
      ExclusiveStartKey = page.LastEvaluatedKey;
    } while (ExclusiveStartKey);
    report({ ...progress, complete: true });
  }

  /** Sends again what the service left undone. */
  async #deleteKeys(keys: Item[]): Promise<void> {
    let RequestItems: BatchWriteRequest['RequestItems'] = {
      [this.table.tableName]: keys.map(Key => ({ DeleteRequest: { Key } })),
    };
    for (let retries = 0; ; retries++) {
      const { UnprocessedItems } = await this.#persist(() => this.table.batchWrite({ RequestItems }, this.signal));
      const left = Object.values(UnprocessedItems).flat().length;
      if (left === 0) return;
      if (retries === MAX_RETRIES) throw unprocessedItemsError(left);
      await this.#pause(Math.min(250 * 2 ** retries, 5_000) + Math.random() * 100);
      RequestItems = UnprocessedItems;
    }
  }

  /** Repeats a request while there is hope, unless the truncation is cancelled. */
  #persist<T>(request: () => Promise<T>): Promise<T> {
    return retryWithBackoff(request, {
      sleep: milliseconds => this.#pause(milliseconds),
      shouldRetry: failure => !this.signal.aborted && isRetryableError(failure),
      isCancelled: () => this.signal.aborted,
    });
  }

  #pause(milliseconds: number): Promise<unknown> {
    return this.sleep(milliseconds, undefined, { signal: this.signal });
  }
}

function unprocessedItemsError(count: number): Error {
  const message = `DynamoDB still returned ${count} unprocessed delete request(s) after ${MAX_RETRIES} retries.`;
  return Object.assign(new Error(message), { code: 'UNPROCESSED_ITEMS_REMAIN' });
}
