import { failureKindOf, isRetryableError } from '../../../../shared/text/failureKind';
import { ImportCancelledError, type RetryOptions, retryWithBackoff } from '../../../tables/retry';
import type { Connection } from './Connection';

export interface EntryFailure<Entry> {
  entry: Entry;
  failure: unknown;
}

interface Requests<Entry> {
  /** Sends one request for all of them and gives those that the service left undone. */
  together(entries: readonly Entry[]): Promise<readonly Entry[]>;
  alone(entry: Entry): Promise<unknown>;
  /** What the entries are, for the user, and the code of a failure that leaves some of them undone. */
  noun: string;
  code: string;
  connection: Connection;
  /** Told before entries are sent one by one because the service refused them together. */
  onRefused(entries: readonly Entry[], failure: unknown): void;
}

/**
 * Repeats a request for many things until none is left. One of them that the service cannot take has it refuse the
 * others as well, so they are then sent one by one. Entries that a cancelled import leaves are neither done nor failed.
 */
export async function settleEntries<Entry>(
  entries: readonly Entry[],
  requests: Requests<Entry>,
  retry: RetryOptions,
): Promise<{ failed: EntryFailure<Entry>[]; cancelled: readonly Entry[] }> {
  const { noun, code } = requests;
  let pending = entries;
  try {
    await persist(requests, retry, async () => {
      pending = await requests.together(pending);
      if (pending.length > 0) throw new UnprocessedError(pending.length, noun, code);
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

async function settleOneByOne<Entry>(
  entries: readonly Entry[],
  requests: Requests<Entry>,
  retry: RetryOptions,
): Promise<{ failed: EntryFailure<Entry>[]; cancelled: readonly Entry[] }> {
  const failed: EntryFailure<Entry>[] = [];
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
  constructor(
    count: number,
    noun: string,
    readonly code: string,
  ) {
    super(`${count} ${noun} remain unprocessed.`);
  }
}
