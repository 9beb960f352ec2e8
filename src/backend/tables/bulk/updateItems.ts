import type { UpdateRequest } from '../../../shared/protocol/tables';
import type { BulkUpdateFailure } from '../../../shared/protocol/tableTools';
import { isThrottlingError } from '../../../shared/text/failureKind';
import type { Item } from '../../../shared/values';
import type { DynamoTable } from '../../connections/table/DynamoTable';
import { isConditionFailure, toItemError } from '../copy/toItemError';
import { toDataRequestError } from '../dataRequestError';
import { runningSaves } from '../items/itemOperationHandlers';
import { WriteGate } from '../items/WriteGate';
import { writeOutcomeOf } from '../items/writeOutcome';
import { type RetryOptions, retryWithBackoff } from '../retry';

export interface UpdateItemsOptions {
  keys: readonly Item[];
  /** What each item is sent besides its key. */
  request: Omit<UpdateRequest, 'Key'>;
  concurrency: number;
  /** No further update begins then. Those under way are completed and reported. */
  signal: AbortSignal;
  /** Waited for before each update, so that there is always somebody to report it to. */
  untilRoom: () => Promise<void> | undefined;
  /** Called before an update is sent. Each has its place among the keys, by which the others name it. */
  onStart: (place: number, key: Item) => void;
  onUpdated: (place: number, key: Item, before: Item | undefined) => void;
  onFailed: (place: number, failure: BulkUpdateFailure) => void;
  retry?: RetryOptions | undefined;
}

/** Updates items, several at a time. Gives the failure that made the others pointless, if there was one. */
export async function updateItems(table: DynamoTable, options: UpdateItemsOptions): Promise<unknown> {
  const { keys, request, concurrency, signal, untilRoom, onStart, onUpdated, onFailed, retry } = options;
  const gate = new WriteGate();
  let lastFailure: unknown;
  // Any other failure may have come after the update.
  const untilCancelled = { ...retry, signal, shouldRetry: isThrottlingError };
  async function updateOne(place: number): Promise<void> {
    await untilRoom();
    if (signal.aborted || gate.reason || runningSaves.isEnding) return;
    const Key = keys[place]!;
    onStart(place, Key);
    try {
      const { Attributes } = await retryWithBackoff(() => table.update({ ...request, Key }), untilCancelled);
      gate.note({});
      onUpdated(place, Key, Attributes);
    } catch (failure) {
      // It was refused for its rate and waited for its next attempt.
      if (signal.aborted && (failure as Error).name === 'AbortError') return;
      lastFailure = failure;
      gate.note({ error: toDataRequestError(failure) });
      onFailed(place, { key: Key, ...describeFailure(failure) });
    }
  }
  let next = 0;
  // A limiter would keep a promise for each of 100,000 keys.
  const updateInTurn = async () => {
    while (next < keys.length) await updateOne(next++);
  };
  await Promise.all(Array.from({ length: concurrency }, updateInTurn));
  return gate.reason && lastFailure;
}

function describeFailure(failure: unknown): Omit<BulkUpdateFailure, 'key'> {
  const error = toItemError(failure);
  const conditionFailed = isConditionFailure(failure);
  return { error, conditionFailed, ...(writeOutcomeOf(failure) === 'unknown' && { isUnanswered: true }) };
}
