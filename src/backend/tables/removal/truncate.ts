/*
 * Empties a table by scanning for its keys and deleting them in batches, with a progress report
 * after each batch that got somewhere. The request handler waits for running saves and then hands
 * over to a Truncation, which goes page by page until the scan has no further key. Running
 * requests are registered by id, and the cancel handler uses the same register to stop them. A
 * cancel ends scans, pauses and retries at once, but a delete already sent gets a little longer to
 * answer, so that the last count is as true as possible.
 */
import { setTimeout as sleepFor } from 'node:timers/promises';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import type { TableActionError } from '../../../shared/protocol/tables';
import type { Item } from '../../../shared/values';
import type { BatchWriteRequest, DynamoTable } from '../../connections/table/DynamoTable';
import { describedTable } from '../../connections/table/describedTable';
import { toDataRequestError } from '../dataRequestError';
import { runningSaves } from '../items/itemOperationHandlers';
import { type RepeatedWrite, sendInDoubt } from '../items/sendInDoubt';
import { cancelOn, RunningRequests } from '../requests/RunningRequests';
import { serveTable, type TableFinder } from '../requests/serveTable';
import { retryWithBackoff } from '../retry';

/**
 * The most write requests that DynamoDB accepts in one BatchWriteItem call.
 */
const BATCH_SIZE = 25;
/** Of one batch, for the sake of what the service left undone. */
const MAX_RETRIES = 8;
/** How long a cancelled truncation waits for the answer to the batch under way. */
const LAST_ANSWER_MS = 2_000;

const CANCELLED = {
  kind: 'other',
  name: 'TruncateCancelled',
  code: 'TRUNCATE_CANCELLED',
  message: 'Table truncation cancelled.',
} as const;

/**
 * Shared by the request and cancel handlers, which are created separately and would otherwise not
 * know the same requests.
 */
const truncations = new RunningRequests();

type Sleep = (milliseconds: number, value: undefined, options: { signal: AbortSignal }) => Promise<unknown>;

/** Deletes all items of a table and keeps the table. What was deleted stays deleted when it is stopped. */
export function handleTruncateRequest(
  send: SendFunction,
  store: TableFinder,
  sleep: Sleep = sleepFor,
): Listener<'TRUNCATE_REQUEST'> {
  const serve = serveTable('TRUNCATE_REQUEST', store, {
    accepts: { requestId: 'text?' },
    echo: ({ requestId = String(Date.now()) }) => ({ requestId }),
    running: truncations,
    // A save that ended after the scan had passed could leave an item in the emptied table, so
    // saves come first.
    run: async (table, { requestId, tablePath }, signal) => {
      await runningSaves.untilSaved(tablePath, signal);
      return new Truncation(table, signal, sleep).run(progress => {
        send('TRUNCATE_RESULT', { requestId, ...progress });
      });
    },
    // What a stopped request throws depends on where it was stopped. The flag decides instead, so
    // each cancellation is reported with the same error.
    fail: (failure, _request, cancelled) => ({ cancelled, error: cancelled ? CANCELLED : toTruncateError(failure) }),
  });
  return async (event, request) => send('TRUNCATE_RESULT', await serve(event, request));
}

/** Stops all truncations, when the page that shows them is gone. */
export const endTruncations = () => truncations.cancelAll();

export function handleTruncateCancel(): Listener<'TRUNCATE_CANCEL'> {
  return cancelOn('TRUNCATE_CANCEL', truncations);
}

function toTruncateError(failure: unknown): TableActionError {
  const { kind, name, code = 'TRUNCATE_FAILED', message } = toDataRequestError(failure);
  return { kind, name, code, message };
}

interface Progress {
  /** Items deleted so far. */
  done: number;
  /**
   * Items of a batch that ended without a clear answer. They may or may not be deleted, so they
   * are not part of done.
   */
  unanswered?: number;
  /** Items read so far. */
  scanned: number;
  /**
   * DynamoDB updates this count only from time to time, so done may end above or below it.
   */
  totalHint: number | undefined;
  /**
   * Set on the closing report alone; its absence means that more may follow.
   */
  complete?: true;
}

/**
 * Works with two signals: the one passed in stops scans, pauses and further attempts, while the
 * private one cuts off a delete that is under way.
 */
class Truncation {
  readonly #lastAnswer = new AbortController();

  constructor(
    private readonly table: DynamoTable,
    private readonly signal: AbortSignal,
    private readonly sleep: Sleep,
  ) {
    const stopWaiting = () => this.#lastAnswer.abort();
    // The delete keeps its chance to answer for two seconds after the cancel. The timer is
    // unreferenced so that it does not keep the process alive.
    signal.addEventListener('abort', () => setTimeout(stopWaiting, LAST_ANSWER_MS).unref(), { once: true });
  }

  /** Gives the last report. */
  async run(report: (progress: Progress) => void): Promise<Progress> {
    const { KeySchema, ItemCount } = await describedTable(this.table);
    // Placeholders are needed because a key may be named like a reserved word. Keys pk and sk
    // become #key0 and #key1, and the projection reads '#key0, #key1'.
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
      // Taken from the scan's own count where it is given, otherwise from the items received.
      progress.scanned += page.ScannedCount ?? page.Items.length;
      for (let start = 0; start < page.Items.length; start += BATCH_SIZE) {
        const keys = page.Items.slice(start, start + BATCH_SIZE);
        const { done } = progress;
        try {
          await this.#deleteKeys(keys, progress);
        } finally {
          // Runs also when the batch fails, so that deletions made before the failure are
          // reported. The report is a copy because the same progress object is changed by later
          // batches.
          if (progress.done > done || progress.unanswered) report({ ...progress });
        }
      }
      // A page can be empty and still have a key to go on from, so the key and not the number of
      // items ends the loop.
      ExclusiveStartKey = page.LastEvaluatedKey;
    } while (ExclusiveStartKey);
    return { ...progress, complete: true };
  }

  /** Sends again what the service left undone. The progress is true also when this fails. */
  async #deleteKeys(keys: Item[], progress: Progress): Promise<void> {
    let RequestItems: BatchWriteRequest['RequestItems'] = {
      [this.table.tableName]: keys.map(Key => ({ DeleteRequest: { Key } })),
    };
    const deletion: RepeatedWrite = {};
    let left = keys.length;
    // Reads RequestItems at the time of each call, so a later round sends just what was left over.
    // The same deletion record goes along each time and tells at the end whether an answer is in
    // doubt.
    const send = () => sendInDoubt([deletion], () => this.table.batchWrite({ RequestItems }, this.#lastAnswer.signal));
    try {
      for (let retries = 0; ; retries++) {
        const { UnprocessedItems } = await this.#persist(send);
        const undone = Object.values(UnprocessedItems).flat().length;
        // Of 25 keys with 4 undone, 21 are added now and 4 stay left. If the next round clears
        // them, the other 4 follow.
        progress.done += left - undone;
        left = undone;
        if (left === 0) return;
        // Checked after the send, so a batch goes out at most nine times for undone items: once
        // and then 8 retries.
        if (retries === MAX_RETRIES) throw unprocessedItemsError(left);
        // Pauses grow from 250 ms through 500, 1000, 2000 and 4000 to the cap of 5000, each with
        // up to 100 ms at random on top.
        await this.#pause(Math.min(250 * 2 ** retries, 5_000) + Math.random() * 100);
        RequestItems = UnprocessedItems;
      }
    } catch (failure) {
      // Only what was still left is unclear; items confirmed in earlier rounds are already in
      // done.
      if (deletion.isInDoubt) progress.unanswered = left;
      throw failure;
    }
  }

  /** Repeats a request while there is hope, unless the truncation is cancelled. */
  #persist<T>(request: () => Promise<T>): Promise<T> {
    return retryWithBackoff(request, { signal: this.signal, sleep: milliseconds => this.#pause(milliseconds) });
  }

  #pause(milliseconds: number): Promise<unknown> {
    // The timer rejects when the signal fires, so a cancel does not have to wait for the pause to
    // pass.
    return this.sleep(milliseconds, undefined, { signal: this.signal });
  }
}

function unprocessedItemsError(count: number): Error {
  const message = `DynamoDB still returned ${count} unprocessed delete request(s) after ${MAX_RETRIES} retries.`;
  return Object.assign(new Error(message), { code: 'UNPROCESSED_ITEMS_REMAIN' });
}
