import type { LimitFunction } from 'p-limit';
import { failureKindOf, isRetryableError } from '../../../../shared/text/failureKind';
import { ImportCancelledError, type RetryOptions, retryWithBackoff } from '../../../tables/retry';
import type { Connection } from './Connection';
import type { ImportEntry } from './ImportEntry';

export interface EntryFailure {
  entry: ImportEntry;
  failure: unknown;
  /** Nothing was written, because nobody could tell whether the table has such an item. */
  isUnread?: boolean;
}

export interface Outcome {
  failed: EntryFailure[];
  /** Neither done nor failed. */
  cancelled: readonly ImportEntry[];
}

export function doneOf(entries: readonly ImportEntry[], { failed, cancelled }: Outcome): readonly ImportEntry[] {
  if (failed.length === 0 && cancelled.length === 0) return entries;
  const left = new Set([...failed.map(({ entry }) => entry), ...cancelled]);
  return entries.filter(entry => !left.has(entry));
}

interface Persistence {
  retry: RetryOptions;
  connection: Connection;
}

interface SharedRequest extends Persistence {
  unit: 'keys' | 'items';
  /** Sends one request for all of them and gives those that the service left undone. */
  send(entries: readonly ImportEntry[]): Promise<readonly ImportEntry[]>;
  /** Told before entries are given back as refused. */
  onRefused(entries: readonly ImportEntry[], failure: unknown): void;
}

/**
 * Repeats a request for many entries until the service has done its work for all of them. One that it cannot take has it
 * refuse the others as well, so each of those that are refused has to be tried alone.
 */
export async function settleTogether(
  entries: readonly ImportEntry[],
  { unit, send, onRefused, ...persistence }: SharedRequest,
): Promise<Outcome & { refused: readonly ImportEntry[] }> {
  let left = entries;
  const settled = { failed: [], cancelled: [], refused: [] };
  try {
    await persist(persistence, async () => {
      left = await send(left);
      if (left.length > 0) throw new UnprocessedError(left.length, unit);
    });
    return settled;
  } catch (failure) {
    if (failure instanceof ImportCancelledError) return { ...settled, cancelled: left };
    if (isWorthRetrying(failure) || left.length === 1) {
      return { ...settled, failed: left.map(entry => ({ entry, failure, isUnread: unit === 'keys' })) };
    }
    onRefused(left, failure);
    return { ...settled, refused: left };
  }
}

/** Sends a request of its own for each entry, many at a time. */
export async function settleEach(
  entries: readonly ImportEntry[],
  send: (entry: ImportEntry) => Promise<unknown>,
  { limit, ...persistence }: Persistence & { limit: LimitFunction },
): Promise<Outcome> {
  const settle = async (entry: ImportEntry): Promise<EntryFailure | undefined> => {
    try {
      await persist(persistence, () => send(entry));
      return undefined;
    } catch (failure) {
      return { entry, failure };
    }
  };
  const ends = await Promise.all(entries.map(entry => limit(settle, entry)));
  const open = ends.filter(end => end !== undefined);
  const isCancelled = ({ failure }: EntryFailure) => failure instanceof ImportCancelledError;
  return {
    failed: open.filter(end => !isCancelled(end)),
    cancelled: open.filter(isCancelled).map(({ entry }) => entry),
  };
}

async function persist({ connection, retry }: Persistence, request: () => Promise<unknown>): Promise<void> {
  await retryWithBackoff(request, connection.retries(retry, isWorthRetrying));
  connection.noteAnswer();
}

export function isWorthRetrying(failure: unknown): boolean {
  return failure instanceof UnprocessedError || isRetryableError(failure) || failureKindOf(failure) === 'unreachable';
}

/** The service did a part of a request and left the rest for later. */
class UnprocessedError extends Error {
  readonly code: string;
  constructor(count: number, unit: 'keys' | 'items') {
    super(`${count} ${unit} remain unprocessed.`);
    this.code = unit === 'keys' ? 'UnprocessedKeys' : 'UnprocessedItems';
  }
}
