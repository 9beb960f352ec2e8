import type { SendFunction } from '../../../shared/protocol/messaging';
import type { BulkUpdateChange, BulkUpdateFailure, BulkUpdateProgress } from '../../../shared/protocol/tableTools';
import type { Item } from '../../../shared/values';
import { jsonLength } from '../json/jsonLength';

const SEND_EVERY_MS = 100;

/** In characters of JSON: a message to a browser may hold 16 MB, and its text takes several times as much. */
const MAX_MESSAGE_LENGTH = 2_000_000;

/** More than anybody reads. */
const MAX_FAILURES = 100;

type Counts = Pick<BulkUpdateProgress, 'phase' | 'total' | 'updated' | 'failed' | 'skipped'> & { found: number };

interface ReportOptions {
  requestId: string;
  tablePath: string;
  signal: AbortSignal;
  send: SendFunction;
  now: () => number;
}

/**
 * Tells the page how a bulk update goes. Every updated item travels with the next event, so the page knows it early.
 */
export class BulkUpdateReport {
  readonly failures: BulkUpdateFailure[] = [];
  #unanswered = 0;
  #counts: Counts = { phase: 'collecting', found: 0, total: 0, updated: 0, failed: 0, skipped: 0 };
  #changes: BulkUpdateChange[] = [];
  #left: Item[] = [];
  #length = 0;
  #sentAt = Number.NEGATIVE_INFINITY;
  #timer: NodeJS.Timeout | undefined;

  constructor(private readonly options: ReportOptions) {}

  get result() {
    const { total, updated, failed, skipped } = this.#counts;
    const { failures } = this;
    const cancelled = this.options.signal.aborted;
    return { total, updated, failed, skipped, unanswered: this.#unanswered, failures, cancelled };
  }

  /** A browser that is behind would have to refuse what it is told, and the old items with it. */
  untilRoom(): Promise<void> | undefined {
    return this.options.send.hasRoom?.();
  }

  /** Begins the next part of the work and says so at once. */
  enter(phase: Counts['phase'], total = this.#counts.total): void {
    Object.assign(this.#counts, { phase, total });
    this.#send();
  }

  found(count: number): void {
    this.#counts.found = count;
    this.#sendNowAndThen();
  }

  addChange(change: BulkUpdateChange): void {
    this.#makeRoom(change.before ?? null);
    this.#changes.push(change);
    this.#counts.updated += 1;
    this.#sendNowAndThen();
  }

  addFailure(failure: BulkUpdateFailure): void {
    if (this.failures.length < MAX_FAILURES) this.failures.push(withAdvice(failure));
    this.#counts.failed += 1;
    if (failure.isUnanswered) this.#unanswered += 1;
    this.#sendNowAndThen();
  }

  /** Of an item that does not match, or not any more. One that is gone is named. */
  addSkipped(gone?: BulkUpdateFailure): void {
    if (gone && this.failures.length < MAX_FAILURES) this.failures.push(gone);
    this.#counts.skipped += 1;
    this.#sendNowAndThen();
  }

  /** Of an item that can be sent again. */
  addLeft(key: Item): void {
    this.#makeRoom(key);
    this.#left.push(key);
  }

  /** Sends what there is when the next part would make the message too large. */
  #makeRoom(part: Item | null): void {
    const length = jsonLength(part);
    if (this.#length + length > MAX_MESSAGE_LENGTH) this.#send();
    this.#length += length;
  }

  #sendNowAndThen(): void {
    const pause = this.#sentAt + SEND_EVERY_MS - this.options.now();
    if (pause <= 0) this.#send();
    else this.#timer ??= setTimeout(() => this.#send(), pause);
  }

  #send(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const { requestId, tablePath, signal, send, now } = this.options;
    const { found, ...counts } = this.#counts;
    const done = counts.phase === 'collecting' ? found : counts.updated + counts.failed + counts.skipped;
    const [changes, left] = [this.#changes, this.#left];
    this.#changes = [];
    this.#left = [];
    this.#length = 0;
    this.#sentAt = now();
    const event = { requestId, tablePath, ...counts, done, cancelled: signal.aborted, changes };
    send('BULK_UPDATE_PROGRESS', left.length > 0 ? { ...event, left } : event);
  }
}

function withAdvice(failure: BulkUpdateFailure): BulkUpdateFailure {
  const { error, isUnanswered } = failure;
  if (!isUnanswered) return failure;
  const message = `${error.message} The update may have succeeded. Refresh the item before retrying.`;
  return { ...failure, error: { ...error, message } };
}
