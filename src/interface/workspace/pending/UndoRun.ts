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
    this.#waiting.push(...entries);
    if (this.#running) return;
    this.#batchId = entries.length > 1 ? randomId(2) : undefined;
    this.#next();
  }

  /** Of the history entries that the write leaves. */
  batchIdOf(writeId: string): string | undefined {
    return this.#running?.id === writeId ? this.#batchId : undefined;
  }

  finish(writeId: string, isUndone: boolean): void {
    if (this.#running?.id !== writeId) return;
    const { entry } = this.#running;
    this.#running = undefined;
    // A change of the key is a deletion beside a new item. The new one stays when the old one could not be brought back.
    if (!isUndone && !entry.after && !this.#waiting[0]?.before) this.#waiting.shift();
    this.#next();
  }

  #next(): void {
    for (let entry = this.#waiting.shift(); entry; entry = this.#waiting.shift()) {
      const id = this.undo(entry);
      if (id === '') continue;
      this.#running = { id, entry };
      return;
    }
  }
}
