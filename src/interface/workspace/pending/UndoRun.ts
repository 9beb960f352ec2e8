import type { ItemOperation, ItemOperationResult } from '../../../shared/protocol/tables';
import { keyFingerprint } from '../../../shared/values';
import { randomId } from '../../utils/randomId';
import type { ItemHistoryEntry } from '../types';
import { isFailureOfItem } from './results/failureTexts';

/** Answers come faster than a page can be drawn, so they are shown together. */
const SHOW_EVERY_MS = 250;

/** As many as a save writes. */
const CONCURRENCY = 8;

interface Undo {
  entry: ItemHistoryEntry;
  /** Absent when the undo was refused. */
  write: ItemOperation | undefined;
}

/** How a run has ended. */
export interface UndoOutcome {
  total: number;
  undone: number;
  failures: readonly ItemOperationResult[];
}

export interface UndoRunOptions {
  /** Queues the inverse writes as if they were on their way; there is none where an undo is refused. */
  queue(entries: readonly ItemHistoryEntry[]): (ItemOperation | undefined)[];
  send(write: ItemOperation): void;
  /** Takes writes out of the queue that are not sent; with a reason, they were given up for good. */
  drop(writes: readonly ItemOperation[], reason?: string): void;
  /** Takes new answers; `batchId` is for the history entries that the writes leave. */
  show(results: readonly ItemOperationResult[], batchId: string | undefined): void;
  /** Called when a run of so many changes turns out to take its time. */
  onWait(total: number): void;
  /** Called once. Nothing can be added any more. */
  onEnd(outcome: UndoOutcome): void;
}

/**
 * Takes changes of one table back, in their order and several at a time. Those of one item wait for each other, and so
 * do the two of an item that got another key.
 */
export class UndoRun {
  /** Those of all changes that belong to the run. */
  readonly #entryIds = new Set<string>();
  readonly #failures: ItemOperationResult[] = [];
  #undone = 0;
  #waiting: Undo[] = [];
  /** By the ids of their writes. */
  readonly #running = new Map<string, ItemHistoryEntry>();
  /** The one that was begun last. */
  #latest: ItemHistoryEntry | undefined;
  #answers: ItemOperationResult[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isLong = false;
  /** What is undone together can be brought back together. */
  #batchId: string | undefined;

  constructor(private readonly options: UndoRunOptions) {}

  add(entries: readonly ItemHistoryEntry[]): void {
    const added = entries.filter(entry => !this.#isPartOfRun(entry));
    if (added.length === 0) return;
    const writes = this.options.queue(added);
    for (const [index, entry] of added.entries()) {
      this.#entryIds.add(entry.id);
      this.#waiting.push({ entry, write: writes[index] });
    }
    if (added.length > 1) this.#batchId ??= randomId(2);
    this.#next();
  }

  /** Takes the answer to a write, and tells whether the write was one of the run. */
  take(result: ItemOperationResult): boolean {
    const entry = this.#running.get(result.id);
    if (!entry) return false;
    this.#running.delete(result.id);
    this.#answers.push(result);
    if (result.error) this.#failures.push(result);
    else this.#undone += 1;
    // Without a session or a connection, all further writes would fail as well.
    if (result.error && !isFailureOfItem(result.error)) this.#drop(this.#waiting.length);
    else if (result.error) this.#keepMovedItem(entry);
    this.#next();
    return true;
  }

  /** Whoever asks again while it lasts means the same changes, and does not want to repeat those taken back so far. */
  #isPartOfRun({ id, batchId }: ItemHistoryEntry): boolean {
    return this.#entryIds.has(id) || (batchId !== undefined && batchId === this.#batchId);
  }

  /** The new item stays when the old one cannot be brought back. */
  #keepMovedItem(entry: ItemHistoryEntry): void {
    if (entry === this.#latest && this.#waiting[0] && isMove(entry, this.#waiting[0].entry)) {
      this.#drop(
        1,
        'The change beside it could not be undone, so this one was left as well. It can be undone by itself.',
      );
    }
  }

  #drop(count: number, reason?: string): void {
    const writes = this.#waiting.splice(0, count).flatMap(({ write }) => write ?? []);
    if (writes.length > 0) this.options.drop(writes, reason);
  }

  #next(): void {
    while (this.#running.size < CONCURRENCY && this.#canBegin(this.#waiting[0])) {
      const { entry, write } = this.#waiting.shift()!;
      this.#latest = entry;
      if (write) {
        this.#running.set(write.id, entry);
        this.#timer ??= setTimeout(() => this.#showProgress(), SHOW_EVERY_MS);
        this.options.send(write);
      } else {
        this.#keepMovedItem(entry);
      }
    }
    if (this.#running.size > 0) return;
    clearTimeout(this.#timer);
    this.showAnswers();
    this.options.onEnd({ total: this.#entryIds.size, undone: this.#undone, failures: this.#failures });
  }

  #canBegin(undo: Undo | undefined): undo is Undo {
    if (!undo) return false;
    const identity = keyFingerprint(undo.entry.key);
    return ![...this.#running.values()].some(
      entry => keyFingerprint(entry.key) === identity || (entry === this.#latest && isMove(entry, undo.entry)),
    );
  }

  #showProgress(): void {
    this.#timer = undefined;
    this.showAnswers();
    if (!this.#isLong) this.options.onWait(this.#entryIds.size);
    this.#isLong = true;
  }

  /** Shows at once what has been answered so far: later writes may have changed the same items. */
  showAnswers(): void {
    const answers = this.#answers;
    this.#answers = [];
    if (answers.length > 0) this.options.show(answers, this.#batchId);
  }
}

/** A change of the key is a deletion beside a new item. */
function isMove(entry: ItemHistoryEntry, next: ItemHistoryEntry): boolean {
  return !entry.after && !next.before;
}
