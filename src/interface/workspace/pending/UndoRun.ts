import type { ItemOperation, ItemOperationResult, UndoRunNote } from '../../../shared/protocol/tables';
import { keyFingerprint, keyOfItem } from '../../../shared/values';
import { randomId } from '../../utils/randomId';
import type { ItemHistoryEntry } from '../types';
import { keysOfWrite } from './queuedWrites';
import { isFailureOfItem } from './results/failureTexts';

/** Answers come faster than a page can be drawn, so they are shown together. */
const SHOW_EVERY_MS = 250;

/** As many as a save writes. */
const CONCURRENCY = 8;

interface Undo {
  /** Of the items that it changes. */
  identities: readonly string[];
  /** Absent when the undo was refused. */
  write: ItemOperation | undefined;
}

/** How a run has ended. */
export interface UndoOutcome {
  total: number;
  undone: number;
  failures: readonly ItemOperationResult[];
  /** Of the changes whose undo was refused before anything was sent. */
  refusedIds: readonly string[];
}

export interface UndoRunOptions {
  /** Finds the change that was made, and is taken back, in one write with this one. */
  otherHalfOf(entry: ItemHistoryEntry): ItemHistoryEntry | undefined;
  /** Queues the inverse writes as if they were on their way; there is none where an undo is refused. */
  queue(entries: readonly ItemHistoryEntry[], isForced: boolean): (ItemOperation | undefined)[];
  /** Comes before the first write, whenever the run has grown, and after the last answer. */
  note(run: Omit<UndoRunNote, 'tablePath'>): void;
  send(write: ItemOperation): void;
  /** Takes writes out of the queue that are not sent. */
  drop(writes: readonly ItemOperation[]): void;
  /** Takes new answers. */
  show(results: readonly ItemOperationResult[]): void;
  /** Called when a run of so many changes turns out to take its time. */
  onWait(total: number): void;
  /** Called once. Nothing can be added any more. */
  onEnd(outcome: UndoOutcome): void;
}

/** Takes changes of one table back, in their order and several at a time. Those of one item wait for each other. */
export class UndoRun {
  /** Those of all changes that belong to the run. An item that got another key has two. */
  readonly #entryIds = new Set<string>();
  #changeCount = 0;
  readonly #failures: ItemOperationResult[] = [];
  readonly #refusedIds: string[] = [];
  #undone = 0;
  #writeCount = 0;
  #waiting: Undo[] = [];
  /** By the ids of their writes. */
  readonly #running = new Map<string, Undo>();
  #answers: ItemOperationResult[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isLong = false;
  /** What is undone together can be brought back together. */
  readonly #batchId = randomId(2);

  constructor(private readonly options: UndoRunOptions) {}

  /** With `isForced`, these changes are taken back whatever their items look like now. */
  add(entries: readonly ItemHistoryEntry[], isForced = false): void {
    const added: ItemHistoryEntry[] = [];
    for (const entry of entries) {
      if (this.#isPartOfRun(entry)) continue;
      const other = this.options.otherHalfOf(entry);
      const halves = other ? [entry, other] : [entry];
      for (const { id } of halves) this.#entryIds.add(id);
      added.push(entry);
    }
    if (added.length === 0) return;
    this.#changeCount += added.length;
    const writes = this.options.queue(added, isForced);
    this.#waiting.push(...writes.map((write, index) => ({ identities: identitiesOf(write, added[index]!), write })));
    this.#writeCount += writes.filter(Boolean).length;
    this.#refusedIds.push(...added.flatMap(({ id }, index) => (writes[index] ? [] : id)));
    this.options.note({ id: this.#batchId, total: this.#writeCount });
    if (this.#isLong) this.options.onWait(this.#changeCount);
    this.#next();
  }

  /** Takes the answer to a write, and tells whether the write was one of the run. */
  take(result: ItemOperationResult): boolean {
    if (!this.#running.delete(result.id)) return false;
    this.#answers.push(result);
    if (result.error) this.#failures.push(result);
    else this.#undone += 1;
    // Without a session or a connection, all further writes would fail as well.
    if (result.error && !isFailureOfItem(result.error)) this.#dropWaiting();
    this.#next();
    return true;
  }

  /** Whoever asks again while it lasts means the same changes, and does not want to repeat those taken back so far. */
  #isPartOfRun({ id, batchId }: ItemHistoryEntry): boolean {
    return this.#entryIds.has(id) || batchId === this.#batchId;
  }

  #dropWaiting(): void {
    const writes = this.#waiting.splice(0).flatMap(({ write }) => write ?? []);
    if (writes.length > 0) this.options.drop(writes);
  }

  #next(): void {
    while (this.#running.size < CONCURRENCY && this.#canBegin(this.#waiting[0])) {
      const undo = this.#waiting.shift()!;
      if (!undo.write) continue;
      this.#running.set(undo.write.id, undo);
      this.#timer ??= setTimeout(() => this.#showProgress(), SHOW_EVERY_MS);
      this.options.send({ ...undo.write, batchId: this.#batchId });
    }
    if (this.#running.size > 0) return;
    clearTimeout(this.#timer);
    this.showAnswers();
    this.options.note({ id: this.#batchId, total: this.#writeCount, isOver: true });
    this.options.onEnd({
      total: this.#changeCount,
      undone: this.#undone,
      failures: this.#failures,
      refusedIds: this.#refusedIds,
    });
  }

  #canBegin(undo: Undo | undefined): boolean {
    if (!undo) return false;
    const busy = new Set([...this.#running.values()].flatMap(({ identities }) => identities));
    return !undo.identities.some(identity => busy.has(identity));
  }

  #showProgress(): void {
    this.#timer = undefined;
    this.showAnswers();
    if (!this.#isLong) this.options.onWait(this.#changeCount);
    this.#isLong = true;
  }

  /** Shows at once what has been answered so far: later writes may have changed the same items. */
  showAnswers(): void {
    const answers = this.#answers;
    this.#answers = [];
    if (answers.length > 0) this.options.show(answers);
  }
}

/** Of the items as the write finds them, which may have got other keys since the change. */
function identitiesOf(write: ItemOperation | undefined, { key }: ItemHistoryEntry): string[] {
  const keyNames = Object.keys(key);
  return write ? keysOfWrite(write).map(item => keyFingerprint(keyOfItem(item, keyNames))) : [];
}
