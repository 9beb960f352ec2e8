import type { ItemOperation, ItemOperationResult } from '../../../shared/protocol/tables';
import { countOf } from '../../../shared/text/countOf';
import { keyFingerprint, keyOfItem } from '../../../shared/values';
import { dismissToast, showToast } from '../../ui';
import { randomId } from '../../utils/randomId';
import { areUndos } from '../history/latestChange';
import { otherHalfOf } from '../history/otherHalfOf';
import type { ItemHistoryEntry } from '../types';
import type { PendingEdits } from './createPendingEdits';
import { isFailureOfItem } from './notices/failureTexts';
import type { PendingContext } from './PendingServices';
import { keysOfWrite } from './queuedWrites';

/** Answers come faster than a page can be drawn, so they are shown together. */
const SHOW_EVERY_MS = 250;

/** As many as a save writes. */
const CONCURRENCY = 8;

interface Undo {
  write: ItemOperation;
  /** Of the items that it changes. */
  identities: readonly string[];
}

/** How a run has ended. */
export interface UndoOutcome {
  total: number;
  undone: number;
  failures: readonly ItemOperationResult[];
  /** Of the changes whose undo was refused before anything was sent. */
  refusedIds: readonly string[];
  /** Whether only undos were taken back. */
  isRedo: boolean;
  /** How many items it has deleted that another undo had brought back. */
  deletedAgain: number;
}

interface UndoRunOptions {
  context: Pick<PendingContext, 'channel' | 'queue' | 'history'>;
  edits: Pick<PendingEdits, 'queueUndos'>;
  tablePath: string;
  /** Takes new answers. */
  show(results: readonly ItemOperationResult[]): void;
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
  #deletedAgain = 0;
  #isRedo = true;
  readonly #waiting: Undo[] = [];
  /** By the ids of their writes. */
  readonly #running = new Map<string, Undo>();
  #answers: ItemOperationResult[] = [];
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The id of the toast that tells of it, once it turns out to take its time. */
  #toastId: string | undefined;
  /** What is undone together can be brought back together. */
  readonly #batchId = randomId(2);

  constructor(private readonly options: UndoRunOptions) {}

  /** With `isForced`, these changes are taken back whatever their items look like now. */
  add(entries: readonly ItemHistoryEntry[], isForced = false): void {
    const { context, edits } = this.options;
    const added: ItemHistoryEntry[] = [];
    for (const entry of entries) {
      if (this.#isPartOfRun(entry)) continue;
      const other = otherHalfOf(entry, context.history.getState());
      for (const { id } of other ? [entry, other] : [entry]) this.#entryIds.add(id);
      added.push(entry);
    }
    if (added.length === 0) return;
    this.#changeCount += added.length;
    this.#isRedo &&= areUndos(added, this.#known);
    for (const [index, write] of edits.queueUndos(added, isForced).entries()) {
      const { id, key } = added[index]!;
      if (write) this.#waiting.push({ write, identities: identitiesOf(write, Object.keys(key)) });
      else this.#refusedIds.push(id);
    }
    this.#note();
    if (this.#toastId) this.#tellWait();
    this.#next();
  }

  /** Takes the answer to a write, and tells whether the write was one of the run. */
  take(result: ItemOperationResult): boolean {
    if (!this.#running.delete(result.id)) return false;
    this.#answers.push(result);
    if (result.error) this.#failures.push(result);
    else {
      this.#undone += 1;
      if (isDeletedAgain(result, this.#known)) this.#deletedAgain += 1;
    }
    // Without a session or a connection, all further writes would fail as well.
    if (result.error && !isFailureOfItem(result.error)) this.#dropWaiting();
    this.#next();
    return true;
  }

  get #known(): readonly ItemHistoryEntry[] {
    const { context, tablePath } = this.options;
    return context.history.getState().entries[tablePath] ?? [];
  }

  /** Whoever asks again while it lasts means the same changes, and does not want to repeat those taken back so far. */
  #isPartOfRun({ id, batchId }: ItemHistoryEntry): boolean {
    return this.#entryIds.has(id) || batchId === this.#batchId;
  }

  #dropWaiting(): void {
    const ids = this.#waiting.splice(0).map(({ write }) => write.id);
    this.options.context.queue.dispatch({ type: 'DISCARD_MANY', ids });
  }

  #next(): void {
    while (this.#running.size < CONCURRENCY && this.#canBegin(this.#waiting[0])) {
      const undo = this.#waiting.shift()!;
      this.#running.set(undo.write.id, undo);
      this.#timer ??= setTimeout(() => this.#showProgress(), SHOW_EVERY_MS);
      this.options.context.channel.send('ITEM_OPERATION_REQUEST', { ...undo.write, batchId: this.#batchId });
    }
    if (this.#running.size > 0) return;
    clearTimeout(this.#timer);
    this.showAnswers();
    this.#note(true);
    if (this.#toastId) dismissToast(this.#toastId);
    this.options.onEnd({
      total: this.#changeCount,
      undone: this.#undone,
      failures: this.#failures,
      refusedIds: this.#refusedIds,
      isRedo: this.#isRedo,
      deletedAgain: this.#deletedAgain,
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
    if (!this.#toastId) this.#tellWait();
  }

  #tellWait(): void {
    const count = this.#changeCount;
    const work = this.#isRedo ? `Taking back ${countOf(count, 'undo')}` : `Undoing ${countOf(count, 'change')}`;
    const text = `${work}. Items that wait for it cannot be edited yet.`;
    this.#toastId = showToast(text, {
      ...(this.#toastId && { id: this.#toastId }),
      duration: Number.POSITIVE_INFINITY,
    });
  }

  /** Tells the journal before the first write, whenever the run has grown, and after the last answer. */
  #note(isOver?: true): void {
    const { context, tablePath } = this.options;
    const total = this.#changeCount - this.#refusedIds.length;
    context.channel.send('UNDO_RUN', { id: this.#batchId, tablePath, total, isRedo: this.#isRedo, isOver });
  }

  /** Shows at once what has been answered so far: later writes may have changed the same items. */
  showAnswers(): void {
    const answers = this.#answers;
    this.#answers = [];
    if (answers.length > 0) this.options.show(answers);
  }
}

/** Whether an undo has deleted an item that is there only since another one. */
export function isDeletedAgain(
  { operationType, undoOf, error, isDoneByOthers }: ItemOperationResult,
  known: readonly ItemHistoryEntry[],
): boolean {
  return (
    !error &&
    !isDoneByOthers &&
    operationType === 'DELETE' &&
    known.some(({ id, undoOf: earlier }) => id === undoOf && earlier)
  );
}

/** Of the items as the write finds them, which may have got other keys since the change. */
function identitiesOf(write: ItemOperation, keyNames: readonly string[]): string[] {
  return keysOfWrite(write).map(item => keyFingerprint(keyOfItem(item, keyNames)));
}
