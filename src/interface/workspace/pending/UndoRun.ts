import { randomId } from '../../utils/randomId';
import type { ItemHistoryEntry } from '../types';

/** Takes changes back one after the other: each begins when the answer to the one before it has come. */
export class UndoRun {
  #waiting: ItemHistoryEntry[] = [];
  #running: { id: string; entry: ItemHistoryEntry } | undefined;
  /** What is undone together can be brought back together. */
  #batchId: string | undefined;

  /** `undo` gives the id of the write, or nothing when it was refused. */
  constructor(private readonly undo: (entry: ItemHistoryEntry) => string) {}

  start(entries: readonly ItemHistoryEntry[]): void {
    if (this.#running) {
      this.#waiting.push(...entries.filter(entry => !this.#isPartOfRun(entry)));
      return;
    }
    this.#waiting.push(...entries);
    this.#batchId = entries.length > 1 ? randomId(2) : undefined;
    this.#next();
  }

  /** Whoever asks again while it lasts means the same changes, and does not want to repeat those taken back so far. */
  #isPartOfRun({ id, batchId }: ItemHistoryEntry): boolean {
    const isMadeByRun = batchId !== undefined && batchId === this.#batchId;
    return isMadeByRun || this.#running?.entry.id === id || this.#waiting.some(entry => entry.id === id);
  }

  /** Of the history entries that the write leaves. */
  batchIdOf(writeId: string): string | undefined {
    return this.#running?.id === writeId ? this.#batchId : undefined;
  }

  finish(writeId: string, isUndone: boolean): void {
    if (this.#running?.id !== writeId) return;
    const { entry } = this.#running;
    this.#running = undefined;
    if (!isUndone) this.#keepMovedItem(entry);
    this.#next();
  }

  /** A change of the key is a deletion beside a new item. The new one stays when the old one cannot be brought back. */
  #keepMovedItem(entry: ItemHistoryEntry): void {
    if (!entry.after && !this.#waiting[0]?.before) this.#waiting.shift();
  }

  #next(): void {
    for (let entry = this.#waiting.shift(); entry; entry = this.#waiting.shift()) {
      const id = this.undo(entry);
      if (id !== '') {
        this.#running = { id, entry };
        return;
      }
      this.#keepMovedItem(entry);
    }
  }
}
