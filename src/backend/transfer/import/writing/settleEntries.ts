import { failureKindOf, isRetryableError } from '../../../../shared/text/failureKind';
import { ImportCancelledError, type RetryOptions, retryWithBackoff } from '../../../tables/retry';
import type { Connection } from './Connection';
import type { ImportEntry } from './ImportEntry';

export interface EntryFailure {
  entry: ImportEntry;
  failure: unknown;
}

interface Requests {
  /** Decides what to write for each of them, and gives those for which there is something left to do. */
  prepare(entries: readonly ImportEntry[]): Promise<readonly ImportEntry[]>;
  /** Sends one request for all of them and gives those that the service left undone. */
  together(entries: readonly ImportEntry[]): Promise<readonly ImportEntry[]>;
  alone(entry: ImportEntry): Promise<unknown>;
  connection: Connection;
  /** Told before entries are sent one by one because the service refused them together. */
  onRefused(entries: readonly ImportEntry[], failure: unknown): void;
}

export interface Outcome {
  failed: EntryFailure[];
  /** Neither done nor failed. */
  cancelled: readonly ImportEntry[];
}

/**
 * Repeats a request for many entries until none is left. One of them that the service cannot take has it refuse the
 * others as well, so they are then sent one by one.
 */
export async function settleEntries(
  entries: readonly ImportEntry[],
  requests: Requests,
  retry: RetryOptions,
): Promise<Outcome> {
  let pending = entries;
  try {
    await persist(requests, retry, async () => {
      // Others may have written to the table since the last attempt.
      pending = await requests.prepare(pending);
      pending = await requests.together(pending);
      if (pending.length > 0) throw new UnprocessedError(pending);
    });
    return { failed: [], cancelled: [] };
  } catch (failure) {
    if (failure instanceof ImportCancelledError) return { failed: [], cancelled: pending };
    if (isWorthRetrying(failure) || pending.length === 1) {
      return { failed: pending.map(entry => ({ entry, failure })), cancelled: [] };
    }
    requests.onRefused(pending, failure);
    return settleOneByOne(pending, requests, retry);
  }
}

async function settleOneByOne(
  entries: readonly ImportEntry[],
  requests: Requests,
  retry: RetryOptions,
): Promise<Outcome> {
  const failed: EntryFailure[] = [];
  for (const [index, entry] of entries.entries()) {
    try {
      await persist(requests, retry, () => requests.alone(entry));
    } catch (failure) {
      if (failure instanceof ImportCancelledError) return { failed, cancelled: entries.slice(index) };
      failed.push({ entry, failure });
    }
  }
  return { failed, cancelled: [] };
}

async function persist(
  { connection }: { connection: Connection },
  retry: RetryOptions,
  request: () => Promise<unknown>,
): Promise<void> {
  await retryWithBackoff(request, connection.retries(retry, isWorthRetrying));
  connection.noteAnswer();
}

export function isWorthRetrying(failure: unknown): boolean {
  return failure instanceof UnprocessedError || isRetryableError(failure) || failureKindOf(failure) === 'unreachable';
}

/** The service did a part of a request and left the rest for later. */
class UnprocessedError extends Error {
  readonly code: string;
  constructor(entries: readonly ImportEntry[]) {
    const isUnread = entries.some(entry => entry.isUnread);
    super(`${entries.length} ${isUnread ? 'keys' : 'items'} remain unprocessed.`);
    this.code = isUnread ? 'UnprocessedKeys' : 'UnprocessedItems';
  }
}
